// Texts cut to a number of characters. JavaScript counts an emoji as two, and half of one is no valid text: services
// refuse a request that holds it.

/** At most `letras` of the text's first characters, without half of one at the end. */
export function comecoDe(texto: string, letras: number): string {
  return texto.length <= letras ? texto : texto.slice(0, letras).replace(/[\uD800-\uDBFF]$/, '');
}

/** At most `letras` of its last ones, without half of one at the start. */
export function fimDe(texto: string, letras: number): string {
  return texto.length <= letras ? texto : texto.slice(-letras).replace(/^[\uDC00-\uDFFF]/, '');
}

/** The text with a replacement mark for each half character that somebody else's cut has left in it. */
export function semMetades(texto: string): string {
  return texto.replace(/\p{Surrogate}/gu, '\uFFFD');
}
