// How long a narration goes on behind the last picture. The film ends there.

import { sobraDaVoz, sonsQueSobram } from '../../comum/avisos-do-export.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { falasConhecidas, lerTranscricao } from '../app/transcricoes.ts';
import { esperarEnvelope } from '../timeline.ts';
import { vozOuCancaoDe } from '../trilhas/vozes-e-cancoes.ts';

/** In seconds, 0 for none. */
export async function segundosDeSobra(projeto: Pick<Projeto, 'trilhas'>): Promise<number> {
  const sons = sonsQueSobram(projeto);
  await Promise.all(sons.flatMap(({ caminho }) => [lerTranscricao(caminho), esperarEnvelope(caminho)]));
  return sobraDaVoz(projeto, sons, { falas: falasConhecidas(), oQueSoa: vozOuCancaoDe });
}
