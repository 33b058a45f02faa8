// Finds what stands at a moment of the timeline. A long film has thousands of clips, and as many cards and sounds that
// ask for those beside them.

import type { Trecho } from './projeto/tempo.ts';

/** Answers, in the order of the list, the items that stand in the seconds from `de` to `ate`, whole seconds both. */
export function porSegundo<T extends Trecho>(itens: readonly T[]): (de: number, ate?: number) => T[] {
  const segundos = new Map<number, T[]>();
  for (const item of itens)
    for (let s = Math.floor(item.inicio); s <= item.fim; s++) {
      const ali = segundos.get(s);
      if (ali) ali.push(item);
      else segundos.set(s, [item]);
    }
  return (de, ate = de) => {
    const achados = new Set<T>();
    for (let s = Math.floor(de); s <= ate; s++) for (const item of segundos.get(s) ?? []) achados.add(item);
    return [...achados];
  };
}
