// Whether a picture is see-through anywhere. Having an alpha plane isn't enough: most screenshots have one.

import { RE_IMAGEM } from '../../../../comum/midia.ts';
import { exec, semSequencia } from '../../programas/ff.ts';
import { sondar } from '../../programas/sonda.ts';

/** The plane is averaged down to so many points a side; a hole too small to show there hides nothing. */
const LADO = 64;
const OPACO = 250;
/** Of a film, two frames in each of its first seconds: a title may begin or end with the whole frame. */
const DE_UM_FILME = ['-t', '5', '-r', '2'];

/** False for a file that ffmpeg can't read. */
export async function temTransparencia(arquivo: string): Promise<boolean> {
  const foto = RE_IMAGEM.test(arquivo);
  const furos = foto ? [] : await lerFuros(arquivo);
  if (!furos) return false;
  const filtros = `format=rgba,alphaextract,scale=${LADO}:${LADO}:flags=area`;
  const quadros = foto ? ['-frames:v', '1'] : DE_UM_FILME;
  const saida = [...quadros, '-vf', filtros, '-pix_fmt', 'gray', '-f', 'rawvideo', '-'];
  const alfa = await exec(['-v', 'error', ...furos, ...semSequencia(arquivo), '-i', arquivo, ...saida], {
    encoding: 'buffer',
    timeout: 15_000,
    killSignal: 'SIGKILL',
  }).catch(() => null);
  return alfa?.some((nivel) => nivel < OPACO) ?? false;
}

/** ffmpeg's options for a film with an alpha plane; undefined for any other, and for what can't be read. */
async function lerFuros(filme: string): Promise<readonly string[] | undefined> {
  return (await sondar(filme).catch(() => null))?.furos;
}
