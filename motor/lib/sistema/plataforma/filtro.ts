// Makes outside text safe inside an FFmpeg filter string.

/**
 * FFmpeg reads a value twice: first the graph, then the option list, each taking away one layer of
 * backslashes. They are therefore put on in the opposite order. A backslash stays one: in a title it
 * is the person's own.
 */
export function valorParaFiltro(valor: unknown): string {
  return String(valor)
    .replace(/[\\':]/g, '\\$&')
    .replace(/[\\'[\],;]/g, '\\$&');
}

/** For file paths, which every system also reads with slashes. */
export function caminhoParaFiltro(caminho: string): string {
  return valorParaFiltro(caminho.replaceAll('\\', '/'));
}
