// The magnet: pulls a time onto the start of the project, the needle, a beat or the edge of an item nearby.

import { type Cartela, type Clipe, fimDoClipe } from '../../comum/projeto.ts';
import { TL } from './estado.ts';
import { trilhas } from './geometria.ts';

/** What is being moved. Left to attract, it would hold itself where it stood a moment ago. */
export type Movel = Clipe | Cartela | 'agulha';

/** Pixels; a candidate exactly this far away does not attract. */
const ALCANCE = 8;

/**
 * The nearest candidate in reach, unrounded, or else `t`. Of two equally near, the first tried wins. What stands at `t` is the
 * first of `ignorar`, or a clip that isn't on the timeline yet.
 */
export function imantar(t: number, ignorar?: Movel | readonly Movel[]): number {
  if (!TL.imas) return t;
  const movidos = [ignorar].flat();
  const fora = new Set(movidos);
  const [movido] = movidos;
  const ehClipe = movido !== 'agulha' && !(movido && 'texto' in movido);

  const candidatos = [0, ...(fora.has('agulha') ? [] : [TL.cursor]), ...TL.batidas];
  // Captions begin and end beside the cuts, and a clip that kept to them would leave black frames.
  const porUltimo: number[] = ehClipe ? [] : candidatos;
  // So would a shot that kept to a beat beside its neighbour. On higher tracks no gap is black, and pictures go where they are meant.
  const maisBaixa = trilhas().find(({ tipo }) => tipo === 'video');
  const vizinhos: number[] = [];
  for (const trilha of trilhas()) {
    const { clipes, textos } = trilha;
    const pousaAqui = TL.destino && !TL.destino.nova && TL.destino.trilha === trilha;
    const bordas = pousaAqui && trilha === maisBaixa ? vizinhos : candidatos;
    for (const clipe of clipes) if (!fora.has(clipe)) bordas.push(clipe.inicio, fimDoClipe(clipe));
    for (const cartela of textos) if (!fora.has(cartela)) porUltimo.push(cartela.inicio, cartela.fim);
  }
  return maisPerto(t, vizinhos) ?? maisPerto(t, candidatos) ?? maisPerto(t, porUltimo) ?? t;
}

function maisPerto(t: number, candidatos: readonly number[]): number | undefined {
  let melhor: number | undefined;
  let distancia = ALCANCE / TL.escala;
  for (const candidato of candidatos)
    if (Math.abs(candidato - t) < distancia) [melhor, distancia] = [candidato, Math.abs(candidato - t)];
  return melhor;
}
