// Whether a picture is see-through anywhere. Having an alpha plane isn't enough: most screenshots have one, and every GIF.

import { RE_IMAGEM } from '../../../comum/midia.ts';
import { exec, SondaInterrompida, semSequencia } from './ff.ts';
import { type InfoDeMidia, sondar } from './sonda.ts';

/** The plane is averaged down to so many points a side; a hole too small to show there hides nothing. */
const LADO = 64;
const OPACO = 250;
/** Of a film, two frames in each of its first seconds: a title may begin or end with the whole frame. */
const DE_UM_FILME = ['-t', '5', '-r', '2'];

/** False for a file that ffmpeg can't read. Where only this question fails a logo must not get a box, so it counts as one. */
export async function temTransparencia(arquivo: string, info?: Pick<InfoDeMidia, 'furos'>): Promise<boolean> {
  const { furos } = info ?? (await sondar(arquivo).catch(semCabecalho));
  if (!furos) return false;
  const filtros = `format=rgba,alphaextract,scale=${LADO}:${LADO}:flags=area`;
  const quadros = RE_IMAGEM.test(arquivo) ? ['-frames:v', '1'] : DE_UM_FILME;
  const saida = [...quadros, '-vf', filtros, '-pix_fmt', 'gray', '-f', 'rawvideo', '-'];
  const alfa = await exec(['-v', 'error', ...furos, ...semSequencia(arquivo), '-i', arquivo, ...saida], {
    encoding: 'buffer',
    timeout: 15_000,
    killSignal: 'SIGKILL',
  }).catch(() => null);
  return !alfa?.length || alfa.some((nivel) => nivel < OPACO);
}

/** A probe that gave no answer says nothing about the file: its alpha plane is looked for all the same. */
function semCabecalho(erro: unknown): Pick<InfoDeMidia, 'furos'> {
  return erro instanceof SondaInterrompida ? { furos: [] } : {};
}
