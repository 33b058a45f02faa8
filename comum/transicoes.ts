// How much of its two clips a new transition may take.

import { FRESTA } from './limites.ts';
import type { Clipe, Trilha } from './projeto/tipos.ts';
import { duracaoNaTimeline, fimDoClipe, porInicio } from './projeto.ts';

/**
 * Seconds that the clips' other cuts leave. One that has no transition may yet get one, and keeps half of the clip for it:
 * in a row of short clips, each would otherwise vanish between two transitions.
 */
export function espacoDaTransicao({ clipes }: Pick<Trilha, 'clipes'>, a: Clipe, b: Clipe): number {
  const emOrdem = clipes.toSorted(porInicio);
  const antes = emOrdem[emOrdem.indexOf(a) - 1];
  const depois = emOrdem[emOrdem.indexOf(b) + 1];
  return Math.min(antes ? sobraDe(a, antes, a) : Infinity, depois ? sobraDe(b, b, depois) : Infinity);
}

/** What the cut from `primeiro` to `segundo` leaves of the clip, which is one of the two. */
function sobraDe(clipe: Clipe, primeiro: Clipe, segundo: Clipe): number {
  const sobreposto = fimDoClipe(primeiro) - segundo.inicio;
  if (sobreposto < -FRESTA) return Infinity;
  const dura = duracaoNaTimeline(clipe);
  const temTransicao = primeiro.transicao && primeiro.transicao !== 'corte';
  return temTransicao ? dura - Math.max(0, sobreposto) : dura / 2;
}
