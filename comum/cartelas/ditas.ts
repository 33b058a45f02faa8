// What a card says when, whether it is drawn word by word or as a whole.

import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';

/** Timed from the card's start. None in a card that somebody typed, or that came without times. */
export function ditasDe({ palavras, _ditas }: Pick<Cartela, 'palavras' | '_ditas'>): PalavraCronometrada[] {
  return palavras ?? _ditas ?? [];
}
