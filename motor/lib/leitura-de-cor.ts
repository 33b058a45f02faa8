// How the colours of a film without labels are to be read. ffmpeg takes them all for old television, while
// browsers, like the cameras and recorders that write such files, go by the number of lines.

import { resolve } from 'node:path';
import type { InfoDaMidia } from '../../comum/api.ts';
import { probe } from './ff.ts';

/** Filters that go before all others; none where ffmpeg reads the file right by itself. */
export async function leituraDeCor(arquivo: string, info: InfoDaMidia | null): Promise<readonly string[]> {
  if (!info || info.primaries || linhas(info) < 720) return [];
  // What carries one label may lack another: the frames of JPEG cameras only tell this one.
  const pergunta = ['-v', 'error', '-select_streams', 'v:0', '-show_entries', 'stream=color_space'];
  const matriz = await probe([...pergunta, '-of', 'default=nw=1:nk=1', resolve(arquivo)]);
  return matriz.startsWith('unknown') ? ['setparams=colorspace=bt709'] : [];
}

/** As they are stored: a phone held upright only says how to turn them. */
function linhas({ largura, altura, rotacao }: InfoDaMidia): number {
  return Math.abs(rotacao) % 180 === 90 ? largura : altura;
}
