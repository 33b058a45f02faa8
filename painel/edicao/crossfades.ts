// Overlapping is the command: where two neighbours of a track overlap, the earlier one gets a transition
// as long as the overlap, and loses it when they part. A locked track is left as it is. Runs inside
// the caller's undo step.

import { LIMITES, PARTE_DA_TRANSICAO } from '../../comum/limites.ts';
import { arredondar, limitar } from '../../comum/numeros.ts';
import { type Clipe, duracaoNaTimeline, fimDoClipe, porInicio, type Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';

/** An overlap below this is two clips touching. */
export const CROSSFADE_MINIMO = 0.08;

export function ajustarTodosCrossfades(): void {
  for (const trilha of APP.projeto.trilhas) ajustarCrossfades(trilha);
}

export function ajustarCrossfades(trilha: Trilha | undefined): void {
  if (!trilha || trilha.tipo === 'texto' || trilha.trancada) return;
  for (const [clipe, seguinte] of vizinhos(trilha)) ajustar(clipe, seguinte);
}

/** Runs a removal. Of the clips that stay, only those with another neighbour behind them are adjusted. */
export function comOutrosVizinhos(trilha: Trilha, remocao: () => void): void {
  const antes = new Map(vizinhos(trilha));
  remocao();
  for (const [clipe, seguinte] of vizinhos(trilha))
    if (antes.get(clipe) !== seguinte) ajustar(clipe, seguinte);
}

/** Takes back the transition that an overlap set, also from a copy, which stands beside other clips. */
export function tirarCrossfade(clipe: Clipe): void {
  if (!clipe._crossfadeAuto) return;
  clipe.transicao = 'corte';
  delete clipe._crossfadeAuto;
}

/** Negative for a gap. Rounded, since 5.02 − 5 is not exactly 0.02. */
export function sobreposicao(a: Clipe, b: Clipe): number {
  return arredondar(fimDoClipe(a) - b.inicio, 6);
}

/** The length nearest to `desejada` that a transition from `a` to `b` can have. */
export function duracaoQueCabe(desejada: number, a: Clipe, b: Clipe): number {
  const cabe = Math.min(desejada, PARTE_DA_TRANSICAO * Math.min(duracaoNaTimeline(a), duracaoNaTimeline(b)));
  // The export plays no other length, and the strict check refuses a project that holds one.
  const { menor, maior } = LIMITES.clipe.transicaoDuracao;
  return arredondar(limitar(cabe, menor, maior), 3);
}

/** The last clip has none behind it. */
function vizinhos({ clipes }: Trilha): [clipe: Clipe, seguinte: Clipe | undefined][] {
  const emOrdem = clipes.toSorted(porInicio);
  return emOrdem.map((clipe, i) => [clipe, emOrdem[i + 1]]);
}

function ajustar(clipe: Clipe, seguinte: Clipe | undefined): void {
  const sobreposto = seguinte ? sobreposicao(clipe, seguinte) : 0;
  if (!seguinte || sobreposto < CROSSFADE_MINIMO) {
    tirarCrossfade(clipe);
    return;
  }
  clipe.transicaoDuracao = duracaoQueCabe(sobreposto, clipe, seguinte);
  if (!clipe.transicao || clipe.transicao === 'corte') clipe.transicao = 'fade';
  clipe._crossfadeAuto = true;
}
