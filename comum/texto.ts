// Texts cut to a number of characters, and sentences with their values. JavaScript counts an emoji as two characters,
// and half of one is no valid text: services refuse a request that holds it.

import { escrito } from './registro.ts';

export type Valores = Readonly<Record<string, string | number | undefined>>;

/** The sentence with each "{name}" replaced by its value; one without a value leaves nothing. */
export function preencher(frase: string, valores: Valores): string {
  return frase.replace(/\{(\w+)\}/g, (_, nome: string) => String(valores[nome] ?? ''));
}

export function emUmaLinha(texto: unknown): string {
  return escrito(texto).replace(/\s+/g, ' ').trim();
}

/** At most `letras` of the text's first characters, without half of one at the end. */
export function comecoDe(texto: string, letras: number): string {
  return texto.length <= letras ? texto : texto.slice(0, letras).replace(/[\uD800-\uDBFF]$/, '');
}

/** At most `letras` of its last ones, without half of one at the start. */
export function fimDe(texto: string, letras: number): string {
  return texto.length <= letras ? texto : texto.slice(-letras).replace(/^[\uDC00-\uDFFF]/, '');
}

/** As many of its last lines as have room in `letras`, each of them whole. The very last one comes at any length. */
export function ultimasLinhas(texto: string, letras: number): string {
  const linhas = texto.split('\n');
  let fim = linhas.pop() ?? '';
  for (const linha of linhas.reverse()) {
    if (linha.length + 1 + fim.length > letras) break;
    fim = `${linha}\n${fim}`;
  }
  return fim;
}

/** The text with a replacement mark for each half character that somebody else's cut has left in it. */
export function semMetades(texto: string): string {
  return texto.replace(/\p{Surrogate}/gu, '\uFFFD');
}
