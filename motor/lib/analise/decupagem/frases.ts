// Phrases as a speaker takes them: a short stop is enough to begin again.

import { semAcento } from '../../../../comum/acentos.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { intervalo, temPontoFinal } from '../palavras.ts';

/** Seconds. */
const PAUSA_ENTRE_FRASES = 0.45;

export function frasesDe(palavras: readonly PalavraCronometrada[]): PalavraCronometrada[][] {
  const frases: PalavraCronometrada[][] = [];
  for (const [i, palavra] of palavras.entries()) {
    if (abreFrase(palavra, palavras[i - 1])) frases.push([]);
    frases.at(-1)?.push(palavra);
  }
  return frases;
}

export function abreFrase(palavra: PalavraCronometrada, anterior: PalavraCronometrada | undefined): boolean {
  return !anterior || temPontoFinal(anterior) || intervalo(anterior.ate, palavra.de) >= PAUSA_ENTRE_FRASES;
}

/** A word as it is compared: without case, accents and punctuation, but with the signs of money and percent. */
export function norm(texto: string): string {
  return semAcento(texto).replace(/[^\p{L}\p{M}\p{N}$%]/gu, '');
}
