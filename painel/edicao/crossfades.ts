// Overlapping is the command: where two neighbours of a track overlap, the earlier one gets a transition
// as long as the overlap, and loses it when they part. A locked track is left as it is. Runs inside
// the caller's undo step.

import { LIMITES } from '../../comum/limites.ts';
import { arredondar, limitar } from '../../comum/numeros.ts';
import { type Clipe, duracaoNaTimeline, porInicio, type Trilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';

/** An overlap below this is two clips touching. */
export const CROSSFADE_MINIMO = 0.08;
/** Of the shorter clip, which must be seen alone for a moment. */
export const FRACAO_MAXIMA = 0.8;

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

/** 0 for none, as for a clip whose neighbour has left the track. */
function duracaoDoCrossfade(a: Clipe, b: Clipe | undefined): number {
  if (!b) return 0;
  const duraA = duracaoNaTimeline(a);
  const sobreposto = arredondar(a.inicio + duraA - b.inicio, 6);
  if (sobreposto < CROSSFADE_MINIMO) return 0;
  const cabe = Math.min(sobreposto, FRACAO_MAXIMA * Math.min(duraA, duracaoNaTimeline(b)));
  // The export plays no other length, and the strict check refuses a project that holds one.
  const { menor, maior } = LIMITES.clipe.transicaoDuracao;
  return arredondar(limitar(cabe, menor, maior), 3);
}
