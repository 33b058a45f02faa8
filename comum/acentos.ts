// Text in the form in which words are compared, so that "Silêncio" and "silencio" are the same.

/** In lower case, without accents. Japanese voicing marks and the parts of a Korean syllable stay, decomposed. */
export function semAcento(texto: string): string {
  return texto
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '');
}
