// What stays of a clip once the person has approved some items of its plan.

import type { ItemDoPlano, ParteUsada } from '../../../../comum/api.ts';
import { MENOR_MANTIDO } from '../../../../comum/pausas.ts';
import type { Trecho } from '../../../../comum/projeto.ts';
import { emMilesimos } from '../cortes.ts';
import { intervalo } from '../palavras.ts';

/** With the seconds of the whole file, and the parts that are still played where cuts have left pieces of it. */
export type ParteDoArquivo = ParteUsada & { duracao: number; partes?: readonly ParteUsada[] | undefined };

export type Vao = { de: number; ate: number };

export function trechosAprovados(
  plano: { itens: readonly Pick<ItemDoPlano, 'id' | 'de' | 'ate'>[] },
  aprovados: readonly unknown[],
  parte: ParteDoArquivo,
): Trecho[] {
  const ids = new Set(aprovados);
  const saem = plano.itens.filter(({ id }) => ids.has(id));
  return partesDe(parte)
    .flatMap((uma) => foraDe(saem, uma))
    .filter(({ de, ate }) => intervalo(de, ate) > MENOR_MANTIDO)
    .map(({ de, ate }) => emMilesimos({ inicio: de, fim: ate }));
}

/** In the order of the file. */
export function partesDe({ duracao, partes, ...parte }: ParteDoArquivo): Vao[] {
  return (partes ?? [parte])
    .map(({ de = 0, ate }) => ({ de, ate: Math.min(ate ?? duracao, duracao) }))
    .sort((a, b) => a.de - b.de);
}

export function soma(vaos: readonly Vao[]): number {
  return vaos.reduce((total, { de, ate }) => total + Math.max(0, ate - de), 0);
}

/** The parts of `todo` that none of the spans covers, in time order. The spans may overlap. */
export function foraDe(vaos: readonly Vao[], todo: Vao): Vao[] {
  const livres: Vao[] = [];
  let cursor = todo.de;
  for (const { de, ate } of vaos.filter((vao) => vao.ate > vao.de).sort((a, b) => a.de - b.de)) {
    livres.push({ de: cursor, ate: Math.min(de, todo.ate) });
    cursor = Math.max(cursor, ate);
  }
  return [...livres, { de: cursor, ate: todo.ate }].filter(({ de, ate }) => ate > de);
}
