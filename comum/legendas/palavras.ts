// The one reader of word timings: which word is lit when, and what counts as one letter of it.

import { arredondar, numero } from '../numeros.ts';
import type { Cartela } from '../projeto/tipos.ts';

export type Janela = {
  /** Seconds of the timeline: lit from `de` on, no longer at `ate`. */
  de: number;
  ate: number;
  /** How long the word is being spoken. */
  dita: number;
};

/** How long the last word stays lit after it was spoken. */
const SOBRA = 0.25;

/**
 * A word stays lit until the next one starts, the last one until the card's end at most. One that a trim left
 * before the card's start is never lit there.
 */
export function janelas({ inicio, fim, palavras }: Pick<Cartela, 'inicio' | 'fim' | 'palavras'>): Janela[] {
  const lista = palavras ?? [];
  const ini = numero(inicio);
  return lista.map((palavra, i) => {
    const de = arredondar(ini + Math.max(0, palavra.de), 3);
    const solta = ini + Math.max(0, lista[i + 1]?.de ?? palavra.ate + SOBRA);
    const ate = arredondar(Math.min(solta, numero(fim, solta)), 3);
    const dita = Math.max(0.08, Math.min(ate - de, palavra.ate - palavra.de || 0.3));
    return { de, ate, dita: arredondar(dita, 3) };
  });
}

/** Letters as people count them: an emoji or an accented letter is one, however many codes write it. */
export const letrasDe = (texto: string): string[] =>
  Array.from(new Intl.Segmenter().segment(texto), ({ segment }) => segment);
