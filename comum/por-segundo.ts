// Finds what stands at a moment of the timeline. A long film has thousands of clips, and as many cards and sounds that
// ask for those beside them.

import type { Trecho } from './projeto/tempo.ts';

/** How many places the items may take together. Where that isn't enough, each place holds more than a second. */
const LUGARES = 2e5;

/** Answers the items that stand from `de` to `ate`, and others close by: at one moment, in the order of the list. */
export function porSegundo<T extends Trecho>(itens: readonly T[]): (de: number, ate?: number) => T[] {
  const fim = itens.reduce((maior, item) => Math.max(maior, item.fim), 0);
  const soma = itens.reduce((total, item) => total + item.fim - item.inicio, fim);
  const passo = Math.max(1, soma / LUGARES);
  const lugares = new Map<number, T[]>();
  for (const item of itens)
    for (let i = Math.floor(item.inicio / passo); i <= item.fim / passo; i++) {
      const ali = lugares.get(i);
      if (ali) ali.push(item);
      else lugares.set(i, [item]);
    }
  return (de, ate = de) => {
    const achados = new Set<T>();
    for (let i = Math.floor(de / passo); i <= Math.min(ate, fim) / passo; i++)
      for (const item of lugares.get(i) ?? []) achados.add(item);
    return [...achados];
  };
}

/** Which item is the last to have begun by then; -1 for none. A long film has thousands of clips and words. */
export function ultimoAte<T>(lista: readonly T[], t: number, comeco: (item: T) => number): number {
  let [de, ate] = [0, lista.length];
  while (de < ate) {
    const meio = (de + ate) >> 1;
    if (comeco(lista[meio]!) <= t) de = meio + 1;
    else ate = meio;
  }
  return de - 1;
}
