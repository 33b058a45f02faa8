// Finds words in a transcript: stray sounds, and what the person searches for.

import { palavrasDe, semPontuacao } from '../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../comum/projeto.ts';

/** Word indices, both included. */
export type Achado = { inicio: number; fim: number };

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

/** Wherever consecutive words contain the parts of the query, one each. Hits may overlap. */
export function acharNaFala(palavras: Palavras, termo: string): Achado[] {
  const partes = palavrasDe(termo.toLowerCase()).map((parte) => parte.trimEnd());
  if (!partes.length) return [];
  const limpas = palavras.map(({ texto }) => semPontuacao(texto));
  return limpas.flatMap((_, inicio) =>
    partes.every((parte, k) => limpas[inicio + k]?.includes(parte))
      ? { inicio, fim: inicio + partes.length - 1 }
      : [],
  );
}
