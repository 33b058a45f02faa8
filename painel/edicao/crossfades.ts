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
  const clipes = trilha.clipes.toSorted(porInicio);
  for (const [i, clipe] of clipes.entries()) {
    const duracao = duracaoDoCrossfade(clipe, clipes[i + 1]);
    if (duracao) {
      clipe.transicaoDuracao = duracao;
      if (!clipe.transicao || clipe.transicao === 'corte') clipe.transicao = 'fade';
      clipe._crossfadeAuto = true;
    } else if (clipe._crossfadeAuto) {
      clipe.transicao = 'corte';
      delete clipe._crossfadeAuto;
    }
  }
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

/** 0 for none, as for a clip whose neighbour has left the track. */
function duracaoDoCrossfade(a: Clipe, b: Clipe | undefined): number {
  if (!b) return 0;
  const sobreposto = sobreposicao(a, b);
  return sobreposto < CROSSFADE_MINIMO ? 0 : duracaoQueCabe(sobreposto, a, b);
}
