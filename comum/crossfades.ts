// Overlapping is the command: where two neighbours of a track overlap, the earlier one gets a transition
// as long as the overlap, and loses it when they part. What was only divided counts as one clip. A locked track is left as
// it is, and so is a seam for which somebody has chosen since then. Runs inside the caller's undo step.

import { pedacosJuntos } from './clipes.ts';
import { FRESTA } from './limites.ts';
import { type Clipe, fimDoClipe, type Trilha } from './projeto.ts';
import { CORTE_SECO, duracaoQueCabe, porPassagem, sobreposicao, temTransicao } from './transicoes.ts';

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

/**
 * Call it where somebody has chosen a transition, its length or a plain cut, once the two clips lie as they stay. What was chosen
 * holds until they overlap by more or less.
 */
export function notarEscolha(trilha: Trilha, clipe: Clipe): void {
  delete clipe._crossfadeAuto;
  delete clipe._escolhidaEm;
  const par = vizinhos(trilha).find((um) => um.clipe === clipe);
  const sobreposto = par ? sobrepostoEm(par) : 0;
  if (sobreposto >= CROSSFADE_MINIMO) clipe._escolhidaEm = sobreposto;
}

/** Takes back the transition that an overlap set, also from a copy, which stands beside other clips. */
export function tirarCrossfade(clipe: Clipe): void {
  delete clipe._escolhidaEm;
  if (clipe._crossfadeAuto) porPassagem(clipe, CORTE_SECO);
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

function ajustar(par: Par): void {
  const { clipe, duracoes } = par;
  const sobreposto = sobrepostoEm(par);
  if (clipe._escolhidaEm !== undefined && Math.abs(clipe._escolhidaEm - sobreposto) < FRESTA) return;
  if (sobreposto < CROSSFADE_MINIMO) {
    tirarCrossfade(clipe);
    return;
  }
  const transicao = temTransicao(clipe) ? clipe.transicao : 'fade';
  porPassagem(clipe, { transicao, _crossfadeAuto: true });
  clipe.transicaoDuracao = duracaoQueCabe(sobreposto, ...duracoes);
}

function sobrepostoEm({ clipe, seguinte }: Par): number {
  return seguinte ? sobreposicao(clipe, seguinte) : 0;
}
