// How a card that is one text leaves the frame.

import type { Cartela } from '../projeto/tipos.ts';

/** Seconds that the fade takes of a card that stands long enough, and what counts as such. */
const SAIDA = 0.3;
const LONGA = 0.9;
/** The fade's part of any other card. Captions of single words would otherwise be half transparent. */
const PARTE_DA_SAIDA = 0.1;

/** For how many seconds a card fades away at its end. */
export function duracaoDaSaida({ inicio, fim }: Pick<Cartela, 'inicio' | 'fim'>): number {
  const dura = fim - inicio;
  // Times are rounded: a card of 0.9 s may be a hair shorter.
  return dura > LONGA - 1e-6 ? SAIDA : PARTE_DA_SAIDA * dura;
}
