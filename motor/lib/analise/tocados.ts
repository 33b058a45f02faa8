// What a film plays of a file, where only that may stand on its cover.

import type { TrechoTocado } from '../../../comum/api.ts';
import { limitar } from '../../../comum/numeros.ts';
import { ultimoAte } from '../../../comum/por-segundo.ts';
import type { Trecho } from '../../../comum/projeto/tempo.ts';

/** Without `trechos` all of the file is played. */
export function toca(trechos: readonly Trecho[] | undefined, t: number): boolean {
  return !trechos || trechos.some(({ inicio, fim }) => inicio <= t && t < fim);
}

/** Answers how much of the film has been played by a second of the file. Without `trechos` all of the file is played. */
export function relogioDoFilme(trechos?: readonly TrechoTocado[]): (t: number) => number {
  if (!trechos) return (t) => t;
  let total = 0;
  const emOrdem = trechos
    .toSorted((a, b) => a.inicio - b.inicio)
    .map(({ inicio, fim, dura = fim - inicio }) => {
      const antes = total;
      total += dura;
      return { inicio, fim, antes, ritmo: dura / (fim - inicio) };
    });
  return (t) => {
    const ultimo = emOrdem[ultimoAte(emOrdem, t, ({ inicio }) => inicio)];
    return ultimo ? ultimo.antes + (Math.min(t, ultimo.fim) - ultimo.inicio) * ultimo.ritmo : 0;
  };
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
