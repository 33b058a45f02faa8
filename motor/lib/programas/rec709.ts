// Makes the numbers of a clip's picture mean Rec.709, as those of the whole graph do (see `EM_REC709`).
//
// By which matrix colours became numbers isn't always said. ffmpeg takes films without this label for old
// television; browsers, like the recorders that write such films, go by the number of lines.

import { CONVERSAO_EXATA } from './grafo.ts';
import { YUV } from './pix.ts';

/** A video stream as ffprobe tells it. */
export type FaixaDeImagem = { height?: number; pix_fmt?: string; color_space?: string };

/** What the filter `colorspace` reads, by ffmpeg's names. */
const MATRIZES: readonly string[] = ['bt709', 'fcc', 'bt470bg', 'smpte170m', 'smpte240m', 'bt2020nc'];

/** Null for what ffmpeg judges better by itself: pictures in RGB or grey, rare matrices. */
export function lerMatriz({ height: linhas = 0, pix_fmt = '', color_space }: FaixaDeImagem): string | null {
  if (!/^(?:yuv|nv|p0)/.test(pix_fmt)) return null;
  // What carries one label may lack another: the frames of JPEG cameras only tell this one. The lines are
  // those that are stored: a phone held upright only says how to turn them.
  if (color_space === undefined) return linhas < 720 ? 'smpte170m' : 'bt709';
  return MATRIZES.includes(color_space) ? color_space : null;
}

/** The numbers of any picture, without a new label. */
export const RECALCULAR = `scale=${CONVERSAO_EXATA}:out_color_matrix=bt709:out_range=tv`;
/** ffmpeg reads a picture without this label as old television. */
const ROTULAR = [`format=${YUV}`, 'setparams=colorspace=bt709'];
/** Also for a picture in RGB, whose frames would keep the label of its full range. */
export const CONVERTER: readonly string[] = [
  RECALCULAR,
  `format=${YUV}`,
  'setparams=colorspace=bt709:range=tv',
];

/**
 * From a known matrix: twenty times as fast as by way of RGB, and as exact. Primaries and curve are said to
 * be what they become, so that nothing but the numbers changes. The filter takes no odd sides
 * and drops an alpha plane.
 */
export function recalcularDe(matriz: string): string {
  return `colorspace=ispace=${matriz}:iprimaries=bt709:itrc=bt709:all=bt709:range=tv`;
}

/**
 * For a picture whose numbers follow `matriz`. Where no filter that works in RGB follows (`paraRgb`), an
 * ordinary video passes as it is. `direta` allows for the faster way.
 */
export function paraRec709(
  matriz: string,
  { paraRgb, direta }: { paraRgb: boolean; direta: boolean },
): readonly string[] {
  if (matriz === 'bt709') return paraRgb ? ROTULAR : [];
  return direta ? [recalcularDe(matriz)] : CONVERTER;
}
