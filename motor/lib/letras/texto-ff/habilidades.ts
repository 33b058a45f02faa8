// What the text filter of the present ffmpeg can do. Builds older than 6.1 know neither how to centre
// the lines of a block nor how to align by the font.

import { type Capacidades, sondar } from '../../programas/capacidades.ts';
import { rodarFFmpeg } from './rodar.ts';

export type Habilidades = {
  /** `text_align`: centres the lines of a text within their block. */
  centraLinhas: boolean;
  /** `y_align`: places a text by its font's line instead of its highest letter. */
  alinhaPelaFonte: boolean;
};

export async function disponivel(): Promise<boolean> {
  return (await sondar()).filtros.has('drawtext');
}

const perguntadas = new WeakMap<Capacidades, Promise<Habilidades>>();

/** Asked once for each program that is used. */
export async function habilidades(): Promise<Habilidades> {
  const programa = await sondar();
  const pergunta = perguntadas.get(programa) ?? perguntar();
  perguntadas.set(programa, pergunta);
  return pergunta;
}

async function perguntar(): Promise<Habilidades> {
  const { log } = await rodarFFmpeg(['-hide_banner', '-h', 'filter=drawtext']);
  return { centraLinhas: /^\s+text_align\s/m.test(log), alinhaPelaFonte: /^\s+y_align\s/m.test(log) };
}
