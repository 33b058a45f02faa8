// Whether a clip passes into the next one, and how much of the two a transition may take.

import { FRESTA, LIMITES, PARTE_DA_TRANSICAO } from './limites.ts';
import { arredondar, limitar } from './numeros.ts';
import type { Clipe, Trilha } from './projeto/tipos.ts';
import { duracaoNaTimeline, fimDoClipe, porInicio } from './projeto.ts';

/** How a clip passes into the next one, and who has decided that. */
type Passagem = Pick<Clipe, 'transicao' | '_crossfadeAuto' | '_escolhidaEm'>;

export const CORTE_SECO: Passagem = { transicao: 'corte' };

export function porPassagem(clipe: Clipe, { transicao, _crossfadeAuto, _escolhidaEm }: Passagem): void {
  clipe.transicao = transicao;
  if (_crossfadeAuto) clipe._crossfadeAuto = true;
  else delete clipe._crossfadeAuto;
  if (_escolhidaEm === undefined) delete clipe._escolhidaEm;
  else clipe._escolhidaEm = _escolhidaEm;
}

export function temTransicao({ transicao }: Pick<Clipe, 'transicao'>): boolean {
  return Boolean(transicao) && transicao !== 'corte';
}

/** Negative for a gap. Rounded, since 5.02 − 5 is not exactly 0.02. */
export function sobreposicao(a: Clipe, b: Clipe): number {
  return arredondar(fimDoClipe(a) - b.inicio, 6);
}

/** The length nearest to `desejada` that a transition can have between clips of these lengths. */
export function duracaoQueCabe(desejada: number, ...duracoes: number[]): number {
  const cabe = Math.min(desejada, PARTE_DA_TRANSICAO * Math.min(...duracoes));
  // The export plays no other length, and the strict check refuses a project that holds one.
  const { menor, maior } = LIMITES.clipe.transicaoDuracao;
  return arredondar(limitar(cabe, menor, maior), 3);
}

/**
 * Seconds that the clips' other cuts leave. One that has no transition may yet get one, and keeps half of the clip for it:
 * in a row of short clips, each would otherwise vanish between two transitions.
 */
export function espacoDaTransicao({ clipes }: Pick<Trilha, 'clipes'>, a: Clipe, b: Clipe): number {
  const emOrdem = clipes.toSorted(porInicio);
  const antes = emOrdem[emOrdem.indexOf(a) - 1];
  const depois = emOrdem[emOrdem.indexOf(b) + 1];
  return Math.min(antes ? sobraDe(a, antes, a) : Infinity, depois ? sobraDe(b, b, depois) : Infinity);
}

/** What the cut from `primeiro` to `segundo` leaves of the clip, which is one of the two. */
function sobraDe(clipe: Clipe, primeiro: Clipe, segundo: Clipe): number {
  const sobreposto = fimDoClipe(primeiro) - segundo.inicio;
  if (sobreposto < -FRESTA) return Infinity;
  const dura = duracaoNaTimeline(clipe);
  return temTransicao(primeiro) ? dura - Math.max(0, sobreposto) : dura / 2;
}
