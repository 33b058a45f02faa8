// Photos of the stage and frames of the film as pictures of one size, to be held against each other.

import { exec } from '../../motor/lib/programas/ff.ts';

/** Pixels along each side. */
export const LADO = 200;

/** Red, green and blue of all points, frame after frame. Photos are read from `input`. */
export function ler(entrada: string[], filtro: string, input?: Buffer): Promise<Buffer> {
  const filtros = `${filtro},scale=flags=accurate_rnd+full_chroma_int,format=gbrp,scale=${LADO}:${LADO}:flags=area`;
  const cru = ['-fps_mode', 'passthrough', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'];
  return exec(['-v', 'error', ...entrada, '-vf', filtros, ...cru], {
    encoding: 'buffer',
    ...(input && { input }),
  });
}
