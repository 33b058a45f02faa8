// What the finders of cuts and of titles ask alike about spoken words.

import { arredondar } from '../../../comum/numeros.ts';
import { acabaFrase } from '../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../comum/projeto/tipos.ts';

export function temPontoFinal({ texto }: PalavraCronometrada): boolean {
  return acabaFrase(texto.trim());
}

/** Seconds between two times, fit to compare with a limit: in floating point 2.32 − 2.2 is under 0.12. */
export function intervalo(de: number, ate: number): number {
  return arredondar(ate - de, 6);
}
