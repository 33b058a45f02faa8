// A caption waits for the next one across a short pause, but not over the picture of whoever speaks next.

import { clipesDoArquivo } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { ENCOSTADO } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Cartela, Projeto } from '../projeto/tipos.ts';

/**
 * In the order of time. The last word of a take ends with it at the latest:
 *
 *     film      | ana      | bia  (wind)  |          | ana      | bia  (wind)  |
 *     captions  [ ... BOLO       ][ OI    ]    ->    [ ... BOLO ]      [ OI    ]
 */
export function acabarComATomada<C extends Cartela>(
  projeto: Pick<Projeto, 'trilhas'>,
  cartelas: readonly C[],
): C[] {
  return cartelas.map((cartela, i) => {
    const seguinte = cartelas[i + 1];
    if (!seguinte || !cartela._ouvidaEm || seguinte._ouvidaEm === cartela._ouvidaEm) return cartela;
    const fim = fimDaTomada(projeto, cartela);
    return cartela.fim > fim + ENCOSTADO ? { ...cartela, fim } : cartela;
  });
}

/** Cuts may have left the take in several clips. A voice without a picture of its own, as a narration, has no such end. */
function fimDaTomada(projeto: Pick<Projeto, 'trilhas'>, { _ouvidaEm, inicio }: Cartela): number {
  const temImagem = projeto.trilhas.some(
    ({ tipo, clipes }) => tipo === 'video' && clipes.some(({ caminho }) => caminho === _ouvidaEm),
  );
  const fim = clipesDoArquivo(projeto, _ouvidaEm)
    .sort(porInicio)
    .reduce((ate, clipe) => (clipe.inicio <= ate + FRESTA ? Math.max(ate, fimDoClipe(clipe)) : ate), inicio);
  return temImagem && fim > inicio ? fim : Number.POSITIVE_INFINITY;
}
