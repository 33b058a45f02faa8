// The first step of the recipe: takes the pauses out of every video clip.

import type { PausasDoArquivo } from '../../comum/api.ts';
import { mudar } from '../app/historico.ts';
import { pedir } from '../app/motor.ts';
import { type Alvo, alvoDe, parteUsada } from '../cortes/alvo.ts';
import { valeCortar } from '../cortes/pausas.ts';
import { aplicarTrechosAoClipe } from '../edicao/trechos.ts';
import { chave, T } from '../i18n.ts';
import { clipesDaReceita, reencontrarClipes } from './clipes.ts';
import { MESA } from './mesa.ts';
import { exigir } from './motor.ts';
import { comMusicaAteOFim } from './volume.ts';

/**
 * One undo step for each clip; answers how many had pauses. Fails with the engine's sentence, and then the clips
 * cut so far stay cut.
 */
export async function passoPausas(): Promise<number> {
  MESA.status(T('procurando as pausas…'));
  try {
    const alvos = clipesDaReceita();
    let cortados = 0;
    for (const alvo of alvos) if (await cortarPausas(alvo, alvos)) cortados++;
    return cortados;
  } finally {
    MESA.status('');
  }
}

/** Whether it had any. */
async function cortarPausas(alvo: Alvo, alvos: readonly Alvo[]): Promise<boolean> {
  const medida = await medir(alvo);
  const clipe = (await reencontrarClipes(alvos)).find(({ _id }) => _id === alvo.id);
  if (!clipe) return false;
  // What a trim has brought in meanwhile was never measured, and would go as if it were silence.
  if (clipe.entrada !== alvo.entrada || clipe.saida !== alvo.saida) return cortarPausas(alvoDe(clipe), alvos);
  if (!valeCortar(medida)) return false;
  let cortou = false;
  mudar(chave('corte automático'), () =>
    comMusicaAteOFim(() => {
      cortou = aplicarTrechosAoClipe(clipe, medida.trechos) !== null;
    }),
  );
  return cortou;
}

async function medir(alvo: Alvo): Promise<PausasDoArquivo> {
  const resposta = await exigir(pedir('POST /api/cortes', { ...parteUsada(alvo), perfil: 'pausas' }));
  if (!('clipes' in resposta)) throw new Error(T('o motor não respondeu'));
  return resposta;
}
