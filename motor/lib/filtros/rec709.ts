// Makes the numbers of a clip's picture mean Rec.709, as those of the whole graph do (see `EM_REC709`).

import { CONVERSAO_EXATA } from '../grafo.ts';
import { YUV } from './pix.ts';

/** ffmpeg reads a picture without this label as old television. */
const ROTULAR = [`format=${YUV}`, 'setparams=colorspace=bt709'];
/** The numbers of any picture, without a new label. */
export const RECALCULAR = `scale=${CONVERSAO_EXATA}:out_color_matrix=bt709:out_range=tv`;
/** Also for a picture that a filter left in RGB. */
export const CONVERTER: readonly string[] = [RECALCULAR, ...ROTULAR];

/**
 * For a picture whose file tells these `primaries`, empty when it tells nothing. Where no filter that
 * works in RGB follows (`paraRgb`), an ordinary video passes as it is.
 */
export function paraRec709(primaries: string, paraRgb: boolean): readonly string[] {
  if (!['', 'bt709'].includes(primaries)) return CONVERTER;
  // Video that tells nothing is played as Rec.709 everywhere.
  return paraRgb && !primaries ? ROTULAR : [];
}
