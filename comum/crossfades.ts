// Overlapping is the command: where two neighbours of a track overlap, the earlier one gets a transition
// as long as the overlap, and loses it when they part. What was only divided counts as one clip. A locked track is left as
// it is. Runs inside the caller's undo step.

import { pedacosJuntos } from './clipes.ts';
import { type Clipe, fimDoClipe, type Trilha } from './projeto.ts';
import { duracaoQueCabe, sobreposicao, temTransicao } from './transicoes.ts';

/** An overlap below this is two clips touching. */
export const CROSSFADE_MINIMO = 0.08;

export function ajustarCrossfades(trilha: Trilha | undefined): void {
  if (!trilha || trilha.tipo === 'texto' || trilha.trancada) return;
  for (const par of vizinhos(trilha)) ajustar(par);
}

/** Runs a removal. Of the clips that stay, only those with another neighbour behind them are adjusted. */
export function comOutrosVizinhos(trilhas: readonly Trilha[], remocao: () => void): void {
  const antes = new Map(trilhas.flatMap(vizinhos).map(({ clipe, seguinte }) => [clipe, seguinte]));
  remocao();
  for (const par of trilhas.flatMap(vizinhos)) if (antes.get(par.clipe) !== par.seguinte) ajustar(par);
}

/** Takes back the transition that an overlap set, also from a copy, which stands beside other clips. */
export function tirarCrossfade(clipe: Clipe): void {
  if (!clipe._crossfadeAuto) return;
  clipe.transicao = 'corte';
  delete clipe._crossfadeAuto;
}

/** Two neighbours, by the pieces that touch, and how long each of them is whole. The last clip has none behind it. */
type Par = { clipe: Clipe; seguinte: Clipe | undefined; duracoes: number[] };

function vizinhos(trilha: Trilha): Par[] {
  const inteiros = pedacosJuntos(trilha);
  return inteiros.map((pedacos, i) => {
    const seguintes = inteiros[i + 1];
    const duracoes = [pedacos, ...(seguintes ? [seguintes] : [])].map(
      (partes) => fimDoClipe(partes.at(-1)!) - partes[0].inicio,
    );
    return { clipe: pedacos.at(-1)!, seguinte: seguintes?.[0], duracoes };
  });
}

function ajustar({ clipe, seguinte, duracoes }: Par): void {
  const sobreposto = seguinte ? sobreposicao(clipe, seguinte) : 0;
  if (!seguinte || sobreposto < CROSSFADE_MINIMO) {
    tirarCrossfade(clipe);
    return;
  }
  clipe.transicaoDuracao = duracaoQueCabe(sobreposto, ...duracoes);
  if (!temTransicao(clipe)) clipe.transicao = 'fade';
  clipe._crossfadeAuto = true;
}
