// Finds the stray sounds in a transcript.

import type { PalavraCronometrada } from '../../comum/projeto.ts';

type Palavras = readonly PalavraCronometrada[];

/** A word with more than this many seconds of silence on both sides, and at most so many letters, is a stray. */
const ISOLADA = { silencio: 0.9, letras: 4 };

/** The indices of the coughs and filler sounds that recognition wrote down as a short word. */
export function palavrasIsoladas(palavras: Palavras): number[] {
  const separadas = (a?: PalavraCronometrada, b?: PalavraCronometrada): boolean =>
    !a || !b || b.de - a.ate > ISOLADA.silencio;
  return palavras.flatMap((palavra, i) => {
    const sozinha = separadas(palavras[i - 1], palavra) && separadas(palavra, palavras[i + 1]);
    return sozinha && palavra.texto.length <= ISOLADA.letras ? i : [];
  });
}
