// Whether a photo is see-through anywhere. Having an alpha plane isn't enough: most screenshots have one.

import { exec, semSequencia } from '../../programas/ff.ts';

/** The plane is averaged down to so many points a side; a hole too small to show there hides nothing. */
const LADO = 64;
const OPACO = 250;

/** False for a file that ffmpeg can't read. */
export async function temTransparencia(arquivo: string): Promise<boolean> {
  const filtros = `format=rgba,alphaextract,scale=${LADO}:${LADO}:flags=area`;
  const saida = ['-frames:v', '1', '-vf', filtros, '-pix_fmt', 'gray', '-f', 'rawvideo', '-'];
  const alfa = await exec(['-v', 'error', ...semSequencia(arquivo), '-i', arquivo, ...saida], {
    encoding: 'buffer',
    timeout: 15_000,
    killSignal: 'SIGKILL',
  }).catch(() => null);
  return alfa?.some((nivel) => nivel < OPACO) ?? false;
}
