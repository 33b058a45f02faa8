// A path that a person has pasted into a field. Windows copies it between quotes.

export function caminhoColado(texto: string): string {
  return texto.trim().replace(/^"(.*)"$/, '$1');
}
