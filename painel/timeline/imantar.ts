// The magnet: pulls a time onto the start of the project, the needle, a beat or the edge of an item nearby.

import { type Cartela, type Clipe, fimDoClipe } from '../../comum/projeto.ts';
import { TL } from './estado.ts';
import { trilhas } from './geometria.ts';

/** What is being moved. Left to attract, it would hold itself where it stood a moment ago. */
export type Movel = Clipe | Cartela | 'agulha';

/** Pixels; a candidate exactly this far away does not attract. */
const ALCANCE = 8;

/** The nearest candidate in reach, unrounded, or else `t`. Of two equally near, the first tried wins. */
export function imantar(t: number, ignorar?: Movel | readonly Movel[]): number {
  if (!TL.imas) return t;
  const fora = new Set([ignorar].flat());
  let melhor = t;
  let distancia = ALCANCE / TL.escala;
  const tentar = (candidato: number): void => {
    if (Math.abs(candidato - t) < distancia) [melhor, distancia] = [candidato, Math.abs(candidato - t)];
  };

  tentar(0);
  if (!fora.has('agulha')) tentar(TL.cursor);
  for (const batida of TL.batidas) tentar(batida);
  for (const { clipes, textos } of trilhas()) {
    for (const clipe of clipes) {
      if (fora.has(clipe)) continue;
      tentar(clipe.inicio);
      tentar(fimDoClipe(clipe));
    }
    for (const cartela of textos) {
      if (fora.has(cartela)) continue;
      tentar(cartela.inicio);
      tentar(cartela.fim);
    }
  }
  return melhor;
}
