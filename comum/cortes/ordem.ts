// Puts a clip of a film elsewhere in its order.

import type { ClipeNaTrilha } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { sobreposicao, temTransicao } from '../transicoes.ts';
import { levandoJunto } from './levar-junto.ts';
import { devolverBordas } from './na-pausa.ts';
import { mantendoPontas } from './titulos.ts';

/** Timeline seconds from the end of a clip to the start of the next one; below 0 under a transition. */
type Vao = (a: Clipe, b: Clipe) => number;

/**
 * The clip goes into the cut that the film has at `inicio` now. Where it has none, the clip begins at the nearest one, as the
 * cuts stand once its old place has closed up:
 *
 *     film      | A    | B    | C    |          | C    | A    | B    |
 *     pictures     |mar|          |sol|   ->        |sol| |mar|
 *     song      |                    |          |                    |
 *
 * Titles that open the film or end it go on doing so, unless another one comes to lie there. Answers the clips that another one
 * follows now, whose transitions are still to be fitted.
 */
export function mudarDeLugar(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe }: ClipeNaTrilha,
  inicio: number,
): Clipe[] {
  const eram = trilha.clipes.toSorted(porInicio);
  const lugares = new Map(eram.map((um, i) => [um, i]));
  const separa = (a: Clipe, b: Clipe): boolean =>
    a === clipe || b === clipe || lugares.get(b) !== lugares.get(a)! + 1;
  const vao: Vao = (a, b) => (separa(a, b) ? 0 : b.inicio - fimDoClipe(a));
  const comeco = eram[0]!.inicio;

  const outros = eram.filter((um) => um !== clipe);
  const longe = enfileirados(outros, comeco, vao).map((corte) => Math.abs(corte - inicio));
  const noCorte = corteEm({ trilha, clipe }, inicio);
  const ordem = outros.toSpliced(noCorte < 0 ? longe.indexOf(Math.min(...longe)) : noCorte, 0, clipe);
  const suas = emendas(eram).filter(({ a, b }) => separa(a, b));
  if (ordem.every((um, i) => um === eram[i]) && suas.every(emendada)) return [];

  for (const { a, b } of emendas(eram))
    if (separa(a, b) || ordem[ordem.indexOf(a) + 1] !== b) devolverBordas(projeto, { a, b });
  const inicios = enfileirados(ordem, comeco, vao);
  const mover = (): void => {
    for (const [i, um] of ordem.entries()) um.inicio = arredondar(inicios[i]!, 3);
  };
  mantendoPontas(projeto, () => levandoJunto(projeto, trilha, mover), { fecho: true });
  return emendas(ordem).flatMap(({ a, b }) => (separa(a, b) ? a : []));
}

/**
 * How many of the other clips come before the cut that the film has at this second; -1 where it has none, or one of the
 * clip's own. Under a transition, either edge is the cut.
 */
export function corteEm({ trilha, clipe }: ClipeNaTrilha, t: number): number {
  const clipes = trilha.clipes.toSorted(porInicio);
  const outros = clipes.filter((um) => um !== clipe);
  const inicios = [...outros.map((um) => um.inicio), Number.POSITIVE_INFINITY];
  const fins = [Number.NEGATIVE_INFINITY, ...outros.map(fimDoClipe)];
  return inicios.findIndex(
    (inicio, i) =>
      i !== clipes.indexOf(clipe) && [inicio, fins[i]!].some((corte) => Math.abs(corte - t) < FRESTA),
  );
}

function emendas(clipes: readonly Clipe[]): { a: Clipe; b: Clipe }[] {
  return clipes.slice(1).map((b, i) => ({ a: clipes[i]!, b }));
}

/** Neither black nor a hidden clip lies between them. */
function emendada({ a, b }: { a: Clipe; b: Clipe }): boolean {
  const comum = sobreposicao(a, b);
  return comum > -FRESTA && comum < (temTransicao(a) ? a.transicaoDuracao : 0) + FRESTA;
}

/** Where each of them begins when they follow each other from `comeco` on, and where the last one ends. */
function enfileirados(clipes: readonly Clipe[], comeco: number, vao: Vao): number[] {
  let t = comeco;
  return [
    ...clipes.map((clipe, i) => {
      const anterior = clipes[i - 1];
      if (anterior) t += vao(anterior, clipe);
      const inicio = t;
      t += fimDoClipe(clipe) - clipe.inicio;
      return inicio;
    }),
    t,
  ];
}
