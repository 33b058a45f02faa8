// The crop that follows a face, as FFmpeg's `crop` filter moves it.

import { PADRAO } from '../../../comum/chaves.ts';
import type { ChaveDeRosto } from '../../../comum/projeto.ts';
import { curto, decimais, finito } from '../programas/grafo.ts';
import { expressao } from './transformar.ts';

export * from '../../../comum/rosto.ts';

/**
 * The corner of an L×A crop, in pixels of a frame that was scaled to cover L×A. The filter's clock starts
 * at 0 where the clip enters its file; `deslocamento` is that place, in seconds.
 */
export function expressoesDeCrop(
  chaves: readonly ChaveDeRosto[] | null | undefined,
  L: number,
  A: number,
  deslocamento = 0,
): { x: string; y: string } {
  const [largura, altura] = [curto(L), curto(A)];
  if (!chaves?.length) return { x: `(iw-${largura})/2`, y: `(ih-${altura})/2` };

  const tempo = deslocamento ? `(t+${decimais(deslocamento, 3)})` : 't';
  const lista = chaves
    .map((chave, i) => {
      const ler = (campo: 't' | 'x' | 'y'): number => finito(chave[campo], `rosto.chaves[${i}].${campo}`);
      return { ...PADRAO, t: ler('t'), x: ler('x'), y: ler('y') };
    })
    .sort((a, b) => a.t - b.t);
  return {
    x: `clip((${expressao(lista, 'x', tempo)})*iw-${largura}/2,0,iw-${largura})`,
    y: `clip((${expressao(lista, 'y', tempo)})*ih-${altura}/2,0,ih-${altura})`,
  };
}
