// For how long the film still plays words that were struck on the text screen.

import { duracaoRiscada } from '../../comum/avisos-do-export.ts';
import { APP } from '../app/estado.ts';
import { falasConhecidas, lerTranscricao } from '../app/transcricoes.ts';
import { clipesRiscados } from '../texto/estado.ts';

/** In seconds, 0 for none. */
export async function segundosRiscados(): Promise<number> {
  await Promise.all(clipesRiscados().map(({ clipe }) => lerTranscricao(clipe.caminho)));
  return duracaoRiscada(APP.projeto, falasConhecidas());
}
