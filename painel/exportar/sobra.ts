// How long a narration goes on behind the last picture. The film ends there.

import { sobraDaVoz, sonsQueSobram } from '../../comum/avisos-do-export.ts';
import type { Clipe, Projeto } from '../../comum/projeto.ts';
import { vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { pedir, seResponder } from '../app/motor.ts';
import { falasConhecidas, lerTranscricao } from '../app/transcricoes.ts';

/** In seconds, 0 for none. */
export async function segundosDeSobra(projeto: Pick<Projeto, 'trilhas'>): Promise<number> {
  const sons = sonsQueSobram(projeto);
  await Promise.all(sons.map(({ caminho }) => lerTranscricao(caminho)));
  const falas = falasConhecidas();
  const porOuvir = sons.filter(({ caminho }) => !falas.get(caminho));
  const sabidos = await Promise.all(porOuvir.map(pareceVoz));
  const vozes = new Set(porOuvir.filter((_, i) => sabidos[i]));
  return sobraDaVoz(projeto, sons, { falas, ehVoz: (clipe) => vozes.has(clipe) });
}

/** A sound without a beat is taken for one. */
async function pareceVoz(clipe: Clipe): Promise<boolean> {
  const sabido = vozOuCancao(clipe);
  if (sabido) return sabido === 'voz';
  const medida = await seResponder(pedir('GET /api/batidas', { f: clipe.caminho }));
  return medida?.batidas.length === 0;
}
