// How a request is refused: by an error with one line for each problem.

/** Goes on when there is no line. */
export function recusar(linhas: readonly string[]): void {
  if (linhas.length) throw new Error([...new Set(linhas)].join('\n'));
}
