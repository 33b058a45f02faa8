// Recording sound: arming an input to watch its level, takes, and a take as a clip. The file holds what
// left the input, untouched, and the meter reads that same signal.

import { chave } from '../../../comum/a-traduzir.ts';
import type { PlacasDeAudio } from '../../../comum/api.ts';
import { entradas, INVENTARIO, saidas } from './audio-io.ts';

export { cadeiaDeCanais } from './audio/argumentos.ts';
export { medirDuracao, pastaDosTakes } from './audio/arquivo.ts';
export { comoClipe, inserirNoProjeto, type SomComInicio } from './audio/clipe.ts';
export { escutar, nivelDeEscuta, pararEscuta } from './audio/escuta.ts';
export {
  cancelar,
  daTrilha,
  estado,
  iniciar,
  JA_PAROU,
  parar,
  pararTodas,
  take,
} from './audio/takes.ts';

const SO_MAC_E_WINDOWS = chave('a gravação de som existe no macOS e no Windows');

export async function dispositivos(): Promise<PlacasDeAudio> {
  const aviso = INVENTARIO.gravavel ? {} : { aviso: SO_MAC_E_WINDOWS };
  return { entradas: await entradas(), saidas: await saidas(), ...aviso };
}
