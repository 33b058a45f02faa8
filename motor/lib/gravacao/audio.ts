// Recording sound: arming an input to watch its level, takes, and a take as a clip. The file holds what
// left the input, untouched, and the meter reads that same signal.

import type { DispositivosDeAudio } from '../../../comum/api.ts';
import { entradas, saidas } from './audio-io.ts';

export { cadeiaDeCanais } from './audio/argumentos.ts';
export { medirDuracao, pastaDosTakes } from './audio/arquivo.ts';
export { comoClipe, inserirNoProjeto } from './audio/clipe.ts';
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

export async function dispositivos(): Promise<DispositivosDeAudio> {
  return { entradas: await entradas(), saidas: await saidas() };
}
