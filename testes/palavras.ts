// Timed words for tests of what is found in speech.

import { arredondar } from '../comum/numeros.ts';
import type { PalavraCronometrada } from '../comum/projeto/tipos.ts';

/** The words of a text from the second `de` on, one every `passo` seconds, each `dura` seconds long. */
export function dizer(texto: string, de: number, passo = 0.5, dura = passo): PalavraCronometrada[] {
  return texto.split(' ').map((palavra, i) => ({
    texto: palavra,
    de: arredondar(de + i * passo, 3),
    ate: arredondar(de + i * passo + dura, 3),
  }));
}
