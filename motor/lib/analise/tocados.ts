// What a film plays of a file, where only that may stand on its cover.

import { limitar } from '../../../comum/numeros.ts';
import type { Trecho } from '../../../comum/projeto/tempo.ts';

/** Without `trechos` all of the file is played. */
export function toca(trechos: readonly Trecho[] | undefined, t: number): boolean {
  return !trechos || trechos.some(({ inicio, fim }) => inicio <= t && t < fim);
}

/** The second of the file that is played after this fraction of the film. */
export function segundoTocado(trechos: readonly Trecho[], fracao: number): number {
  const total = trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
  let resta = limitar(fracao, 0, 1) * total;
  for (const { inicio, fim } of trechos) {
    if (resta < fim - inicio) return inicio + resta;
    resta -= fim - inicio;
  }
  return trechos.at(-1)?.fim ?? 0;
}
