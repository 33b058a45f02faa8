// Gives the quiet ends of words back to the speech. In a recording with a wide dynamic range a final
// consonant lies under the level that counts as silence, and a pause cut would take it.

import { limitar } from '../../../../comum/numeros.ts';
import type { Trecho } from '../../../../comum/projeto.ts';
import { SILENCIO } from '../relatorio.ts';
import { JANELAS_POR_SEGUNDO, type Niveis } from './medir.ts';

/** Windows by which a word may reach into a silence, on each side. */
const ALCANCE = 30;
/** Quiet windows that a word may hold: a final plosive is closed for about 80 ms before its burst. */
const OCLUSAO = 12;

/** The silences found under `limiar`, without what still sounds at their ends. */
export function protegerCaudas(
  silencios: readonly Trecho[],
  { envelope, piso }: Pick<Niveis, 'envelope' | 'piso'>,
  limiar: number,
): readonly Trecho[] {
  if (envelope.length <= 10) return silencios;
  // An hour has too many windows to spread into Math.max.
  const topo = envelope.reduce((maior, nivel) => Math.max(maior, nivel), SILENCIO);
  const cauda = Math.min(limiar - 3, Math.max((piso ?? SILENCIO) + 6, topo - 46));
  return silencios
    .map((silencio) => encolher(silencio, envelope, cauda))
    .filter(({ inicio, fim }) => fim > inicio);
}

function encolher({ inicio, fim }: Trecho, envelope: readonly number[], cauda: number) {
  const janelaEm = (t: number): number =>
    limitar(Math.round(t * JANELAS_POR_SEGUNDO), 0, envelope.length - 1);
  const primeira = janelaEm(inicio);
  const ultima = janelaEm(fim);

  let cala = primeira;
  for (let j = primeira; j < Math.min(ultima, primeira + ALCANCE); j++) {
    if (envelope[j]! > cauda) cala = j + 1;
    else if (j - cala >= OCLUSAO) break;
  }
  let volta = ultima;
  for (let j = ultima - 1; j >= Math.max(cala, ultima - ALCANCE); j--) {
    if (envelope[j]! > cauda) volta = j;
    else if (volta - j >= OCLUSAO) break;
  }
  return {
    inicio: Math.max(inicio, cala / JANELAS_POR_SEGUNDO),
    fim: Math.min(fim, volta / JANELAS_POR_SEGUNDO),
  };
}
