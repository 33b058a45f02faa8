// The one form in which spoken text is compared, and the ways of finding a phrase in it.

import { semAcento } from '../../../comum/acentos.ts';

/** How a language is written. */
export type Escrita = {
  /** Phrases are found anywhere in a text, and lengths are counted in characters. */
  cjk: boolean;
  /** Blanks stand between words, as they also do in Korean. */
  espacos: boolean;
};

/** A shorter word has too many neighbours that are one letter away. */
const LETRAS_PARA_TOLERAR = 5;

/**
 * Lower case, without accents and punctuation; "1,5" becomes "1.5". Korean syllables and voiced kana stay
 * decomposed, so every length counts their parts.
 */
export function sem(texto: string | null | undefined): string {
  return numaLinha(
    semAcento(texto ?? '')
      .replace(/(?<=\p{L})['’`´](?=\p{L})/gu, ' ')
      .replace(/(?<!\d)[.,]|[.,](?!\d)|[!?;¡¿。、！？「」…·()]/g, ' ')
      .replaceAll(',', '.')
      .replace(/["“”'’`´]/g, ''),
  );
}

/** The phrases of a cell or of a list of synonyms, normalised. */
export function frasesDe(lista: string): string[] {
  return lista
    .split(/[|,、，]/)
    .map(sem)
    .filter(Boolean);
}

export function palavrasDe(texto: string): string[] {
  return texto.split(' ').filter(Boolean);
}

/** Where the phrase first stands, or -1. */
export function posicao(texto: string, frase: string, { cjk }: Pick<Escrita, 'cjk'>): number {
  return cjk ? texto.indexOf(frase) : ` ${texto} `.indexOf(` ${frase} `);
}

export function tem(texto: string, frases: readonly string[], escrita: Pick<Escrita, 'cjk'>): boolean {
  return frases.some((frase) => posicao(texto, frase, escrita) >= 0);
}

/** Whether a phrase has a shorter one of the list in it, as "go back to" has "back". */
export function contem(frase: string, lista: readonly string[], escrita: Escrita): boolean {
  return lista.some((outra) => outra.length < frase.length && tem(frase, [outra], escrita));
}

/** Removes each phrase in turn: its first occurrence as whole words, or all of them where words have no blanks. */
export function tira(texto: string, frases: readonly string[], { espacos }: Escrita): string {
  let resto = ` ${texto} `;
  // Two blanks keep the words on either side from forming one of the later phrases.
  for (const frase of frases)
    resto = espacos ? resto.replace(` ${frase} `, '  ') : resto.replaceAll(frase, ' ');
  return numaLinha(resto);
}

/** Whether the phrase stands in the text with at most one wrong letter in each of its long words. */
export function aproxima(texto: string, frase: string): boolean {
  const [ditas, esperadas] = [palavrasDe(texto), palavrasDe(frase)];
  const longa = (palavra: string) => palavra.length >= LETRAS_PARA_TOLERAR;
  const serve = (esperada: string, dita = '') => (longa(esperada) ? lev1(esperada, dita) : esperada === dita);
  return (
    esperadas.some(longa) &&
    ditas.some((_, inicio) => esperadas.every((esperada, i) => serve(esperada, ditas[inicio + i])))
  );
}

/** Equal, or one substitution, insertion or deletion apart. */
function lev1(a: string, b: string): boolean {
  if (a.length > b.length) return lev1(b, a);
  let iguais = 0;
  while (iguais < a.length && a[iguais] === b[iguais]) iguais++;
  return a.slice(a.length === b.length ? iguais + 1 : iguais) === b.slice(iguais + 1);
}

function numaLinha(texto: string): string {
  return texto.replace(/\s+/g, ' ').trim();
}
