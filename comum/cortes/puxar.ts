// Moves the film from one clip on: for a transition into that clip, or where nothing is left before it.

import type { ClipeNaTrilha } from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import type { Projeto } from '../projeto/tipos.ts';
import { levandoJunto } from './levar-junto.ts';
import { seguidosDe } from './seguintes.ts';

/** The clip comes earlier by so many seconds, with all that goes along. By less than 0 seconds, it goes later. */
export function puxarDesde(projeto: Pick<Projeto, 'trilhas'>, lugar: ClipeNaTrilha, segundos: number): void {
  if (!segundos) return;
  levandoJunto(projeto, lugar.trilha, () => {
    for (const clipe of [lugar.clipe, ...seguidosDe(projeto, lugar)])
      clipe.inicio = arredondar(Math.max(0, clipe.inicio - segundos), 3);
  });
}
