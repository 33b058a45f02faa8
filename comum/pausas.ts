// What a pause cut leaves of a part of a file that was measured as a whole.

import type { TrechosQueFicam } from './api/cortes.ts';
import { arredondar } from './numeros.ts';
import type { Trecho } from './projeto/tempo.ts';

/** Seconds. A stretch has to be longer than this to become a clip. */
export const MENOR_MANTIDO = 0.15;
/** Seconds: a cut that removes less is not made. */
export const MENOR_GANHO = 0.05;

export function dentroDe(trechos: readonly Trecho[], de: number, ate: number): Trecho[] {
  return trechos
    .map(({ inicio, fim }) => ({ inicio: Math.max(inicio, de), fim: Math.min(fim, ate) }))
    .filter(({ inicio, fim }) => fim - inicio > MENOR_MANTIDO);
}

/** How many of `total` seconds the stretches leave out. */
export function segundosFora(trechos: readonly Trecho[], total: number): number {
  const ficam = trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
  return arredondar(Math.max(0, total - ficam), 2);
}

export function valeCortar({ trechos, removido }: TrechosQueFicam): boolean {
  return trechos.length > 0 && removido >= MENOR_GANHO;
}
