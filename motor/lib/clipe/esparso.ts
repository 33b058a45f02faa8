// Reads a piece of a file whose picture stands still at times: a screen recording writes no frame while
// nothing changes, so the picture at a cut may have been written long before it.

import { curto, tempo } from '../programas/grafo.ts';

/** Seconds of an input: the piece, and a time at or before the frame that is on the screen at its start. */
export type TrechoEsparso = { de: number; ate: number; quadro: number };

/** The last frame stands for as long as it is asked for. */
export const SEGURAR = 'tpad=stop=-1:stop_mode=clone';

/** Seconds by which the time of a frame is rounded, at most. */
export const GRAO = 0.001;

/** The piece on its own clock, with `taxa` frames in every second: fades and moves go on over a still screen. */
export function lerEsparso({ de, ate, quadro }: TrechoEsparso, taxa: number): string[] {
  // A picture that begins only after the piece lends it its first frame.
  const fim = Math.max(ate, quadro + 2 * GRAO);
  const cortar = `trim=start=${tempo(Math.max(0, quadro - GRAO))}:end=${tempo(fim)}`;
  const zerar = `setpts='max(0,T-${tempo(de)})/TB'`;
  const quadros = Math.max(1, Math.ceil((ate - de) * taxa - GRAO));
  return [cortar, SEGURAR, zerar, `fps=${curto(taxa)}:start_time=0`, `trim=end_frame=${quadros}`];
}

/** The sound of a piece that begins later than its input, on the piece's own clock. */
export function lerSom({ de, ate }: { de: number; ate: number }): string[] {
  return [`atrim=start=${tempo(de)}:end=${tempo(ate)}`, `asetpts=PTS-${tempo(de)}/TB`];
}
