// Clips that are linked, as a film and its separated sound are: where one goes, the others go along.

import type { Clipe, Projeto, Trilha } from './projeto/tipos.ts';

export type ClipeNaTrilha = { trilha: Trilha; clipe: Clipe };

/** The clips that share a `grupo` with one of these, except these. A locked track keeps its clips as they are. */
export function vinculadosA(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  clipes: readonly Clipe[],
): ClipeNaTrilha[] {
  const proprios = new Set(clipes);
  const grupos = new Set(clipes.flatMap(({ grupo }) => grupo || []));
  return trilhas
    .filter(({ trancada }) => !trancada)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => clipe.grupo && grupos.has(clipe.grupo) && !proprios.has(clipe));
}
