// Makes the numbers of a clip's picture mean Rec.709, as those of the whole graph do (see `EM_REC709`).
//
// By which matrix colours became numbers isn't always said. ffmpeg takes films without this label for old
// television; browsers, like the recorders that write such films, go by the number of lines.

import { CONVERSAO_EXATA } from './grafo.ts';
import { YUV, yuvDe } from './pix.ts';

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

/** The options of a `scale` that gives the numbers of any picture, read by its own label unless told. */
export function opcoesDeRecalculo(matriz = 'auto'): string {
  return `in_color_matrix=${NOMES_NO_SCALE[matriz] ?? matriz}:out_color_matrix=bt709:out_range=tv`;
}

/** Where `scale` knows a matrix by another name than ffprobe. */
const NOMES_NO_SCALE: Readonly<Record<string, string>> = { bt470bg: 'bt470', bt2020nc: 'bt2020' };

/** The numbers of any picture, without a new label. */
export const recalcular = (matriz?: string): string =>
  `scale=${CONVERSAO_EXATA}:${opcoesDeRecalculo(matriz)}`;

/** Also for a picture in RGB, whose frames would keep the label of its full range. */
export function converter(matriz?: string, formatos = YUV): string[] {
  return [recalcular(matriz), `format=${formatos}`, 'setparams=colorspace=bt709:range=tv'];
}

/** From full range to limited, by whichever matrix. On FFmpeg 7 a change of format alone keeps the range. */
const LIMITAR_FAIXA: readonly string[] = [`scale=${CONVERSAO_EXATA}:out_range=tv`, `format=${YUV}`];

/**
 * Any image as RGBA of its own size. An image with a palette needs this before any other `scale`, which
 * would drop its transparency and give it the numbers of old television whatever it is told.
 */
export const EM_RGBA: readonly string[] = [`scale=${CONVERSAO_EXATA}:in_color_matrix=auto`, 'format=rgba'];

/** What the probe tells about the way in which a source's colours are stored. */
export type Cores = {
  matriz?: string | null;
  faixaCheia?: boolean;
  paleta?: boolean;
  furos?: readonly string[];
};

/**
 * Makes any source YUV in limited range, which the key, the bars and the grade take it for. The framing
 * would give RGB the numbers of old television on FFmpeg 5, and shift its colours on FFmpeg 7.
 */
export function comoVideo(cores: Cores): readonly string[] {
  const { matriz, faixaCheia, paleta } = cores;
  if (matriz === null) return [...(paleta ? EM_RGBA : []), ...converter(undefined, yuvDe(cores))];
  return faixaCheia ? LIMITAR_FAIXA : [];
}

/** ffmpeg reads a picture without this label as old television. */
const ROTULAR = [`format=${YUV}`, 'setparams=colorspace=bt709'];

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
  return direta ? [recalcularDe(matriz)] : converter(matriz);
}
