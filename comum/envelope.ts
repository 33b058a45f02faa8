// Where a track's volume stands at a moment of the timeline. Preview and render read the same line, so
// what is heard while editing is what the file holds.

import { lerPontos, type Ponto } from './velocidade.ts';

/** Points closer than this count as a step: the level can't change faster. */
export const PASSO_MINIMO = 0.001;

/** The line's points in time order, at least one; values from 0 to 2. An empty text is full volume. */
export function pontosDeVolume(texto: unknown): Ponto[] {
  return lerPontos(texto, 0, 2).sort((a, b) => a.t - b.t);
}

/** The volume at `t` seconds: linear between points, the first and last value held outside. */
export function volumeEm(texto: unknown, t: number): number {
  const lista = pontosDeVolume(texto);
  const depois = lista.findIndex((ponto) => t < ponto.t);
  if (depois === -1) return lista.at(-1)!.v;
  const b = lista[depois]!;
  const a = lista[depois - 1] ?? b;
  return a.v + ((b.v - a.v) * (t - a.t)) / Math.max(PASSO_MINIMO, b.t - a.t);
}
