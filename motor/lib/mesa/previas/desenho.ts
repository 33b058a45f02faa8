// What every preview has in common: its length, and what a drawing hands to the one place that encodes it.

import type { Tamanho } from '../../../../comum/formatos.ts';

export type { Tamanho };

export const FPS = 25;
export const QUADROS = 30;

/** A preview as it was asked for, with nothing drawn yet. */
export type Desenho = {
  /** All that decides how it looks, besides size and code. */
  def: unknown;
  tamanho: Tamanho;
  construir: () => Construcao | Promise<Construcao>;
};

/** ffmpeg's part of a drawing. */
export type Construcao = {
  entradas: readonly string[];
  /** Lines of the graph; the picture ends in the label `fim`. */
  partes: readonly string[];
  /** Pixels for the input `pixels`. */
  input?: Uint8Array;
  /** Seconds to drop from the start. */
  deslocar?: number;
};

/** The input for frames that are drawn in memory. */
export function pixels(formato: string, [l, a]: Tamanho): string[] {
  const quadro = ['-pix_fmt', formato, '-s', `${l}x${a}`, '-framerate', `${FPS}`];
  return ['-f', 'rawvideo', ...quadro, '-i', 'pipe:0'];
}

/** Makes a single frame last. Painting the same one again and again would take most of the time. */
export const parado = (quadros: number): string => `tpad=stop_mode=clone:stop=${quadros - 1}`;
