// The scales on which the preview's meters show how loud it is.

import { volumeEm } from '../../comum/envelope.ts';
import { limitar } from '../../comum/numeros.ts';
import type { Trilha } from '../../comum/projeto.ts';

/** What a track's meter keeps between frames. */
export type Retido = {
  /** Sample magnitude, 0 to 1. */
  pico: number;
  /** The bar's height in percent. */
  queda: number;
};

/** About -3 dBFS. */
export const PICO_QUE_ESTOURA = 0.708;

const SILENCIO_DB = -60;
/** Decibels from the foot of every meter to its top. */
const ESCALA_DB = 54;

export function envelopeEm(trilha: Pick<Trilha, 'envelope'> | null | undefined, tempo: number): number {
  return volumeEm(trilha?.envelope, tempo);
}

function ganhoParaDb(g: number): number {
  return g <= 0.001 ? SILENCIO_DB : 20 * Math.log10(g);
}

export function rotuloDeDb(volume: number): string {
  const db = ganhoParaDb(volume);
  return db <= -59.5 ? '−∞' : `${db >= 0 ? '+' : '−'}${Math.abs(db).toFixed(1)}`;
}

/** The RMS of a window of samples as a meter's percent. */
export function nivelDe(amostras: Float32Array): number {
  let soma = 0;
  for (const amostra of amostras) soma += amostra * amostra;
  const db = ganhoParaDb(Math.sqrt(soma / amostras.length));
  return limitar(((db + ESCALA_DB) / ESCALA_DB) * 100, 0, 100);
}

/** One frame of a track's meter: it rises at once and falls slowly. */
export function reter(medidor: Retido, amostras: Float32Array): void {
  let pico = medidor.pico * 0.92;
  for (const amostra of amostras) pico = Math.max(pico, Math.abs(amostra));
  medidor.pico = pico;
  medidor.queda = Math.max(nivelDe(amostras), medidor.queda * 0.86);
}
