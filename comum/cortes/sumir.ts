// Where a sound fades out that is longer than the film.

import { acabarFades, continua, trechoDoFade } from '../clipes.ts';
import { duracaoDoFilme, duracaoNaTimeline, fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { temTransicao } from '../transicoes.ts';
import { acabarEm } from './ceder.ts';
import { QUASE } from './folgas.ts';

/**
 * For a copy that is to be heard: what would fade out behind the film's end does so before it.
 *
 *     film   |         |              |         |
 *     song   |             \|    ->   |        \|
 */
export function sumirComOFilme({ trilhas }: Pick<Projeto, 'trilhas'>): void {
  for (const { clipes } of trilhas) acabarFades(clipes);
  const fim = duracaoDoFilme({ trilhas });
  for (const { tipo, clipes } of trilhas) {
    const passam = clipes.filter((clipe) => clipe.inicio < fim - QUASE && fimDoClipe(clipe) > fim + QUASE);
    // Two songs that pass into each other there go on doing so.
    if (tipo !== 'audio' || (passam.length > 1 && passam.some(temTransicao))) continue;
    for (const clipe of passam) {
      const dura = duracaoDoSumico(clipes, clipe);
      if (!dura) continue;
      acabarEm(clipe, fim);
      clipe.fadeAudioSaida = Math.min(dura, duracaoNaTimeline(clipe));
      delete clipe._fadesCortados?.fadeAudioSaida;
    }
  }
}

/** Seconds. What somebody has divided fades out once, at the end of its last piece. */
function duracaoDoSumico(clipes: readonly Clipe[], clipe: Clipe): number {
  const seguinte = clipes.find((um) => um !== clipe && continua(clipe, um));
  if (seguinte) return duracaoDoSumico(clipes, seguinte);
  const { inicio, fim } = trechoDoFade(clipe, 'fadeAudioSaida', duracaoNaTimeline(clipe)) ?? SEM_FADE;
  return fim - inicio;
}

const SEM_FADE = { inicio: 0, fim: 0 };
