// Moves the film from one clip on: for a transition into that clip, or where nothing is left before it.

import type { ClipeNaTrilha } from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { levandoJunto } from './levar-junto.ts';
import { seguidosDe } from './seguintes.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** The clip comes earlier by so many seconds, with all that goes along. By less than 0 seconds, it goes later. */
export function puxarDesde(projeto: Filme, lugar: ClipeNaTrilha, segundos: number): void {
  const { trilha, clipe } = lugar;
  if (segundos) puxar(projeto, { trilha, clipes: [clipe, ...seguidosDe(projeto, lugar)] }, segundos);
}

/** The same for these clips alone, and what belongs to them. */
export function puxar(
  projeto: Filme,
  { trilha, clipes }: { trilha: Trilha; clipes: readonly Clipe[] },
  segundos: number,
): void {
  levandoJunto(projeto, trilha, () => {
    for (const clipe of clipes) clipe.inicio = arredondar(Math.max(0, clipe.inicio - segundos), 3);
  });
}
