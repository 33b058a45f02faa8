// How ffmpeg has to read the person's films and photos, so that one frame of them shows its own colours.
//
// By which matrix colours became numbers isn't always said. ffmpeg takes films without this label for old
// television; browsers, like the recorders that write such films, go by the number of lines.

import { resolve } from 'node:path';
import { RE_IMAGEM } from '../../comum/midia.ts';
import { probe } from './ff.ts';
import { curto } from './grafo.ts';
import { sondarMidia } from './midias.ts';

/** ffmpeg's input, and the filters that go before all others. */
export type FonteDeQuadro = { entrada: readonly string[]; leitura: readonly string[] };

/** The frame at `segundo`, which may come as text; 0 gives the first one. */
export async function quadroEm(arquivo: string, segundo: unknown): Promise<FonteDeQuadro> {
  const t = curto(segundo, 't');
  // A photo is the same at every moment, but ffmpeg finds it only at the first.
  const busca = Number(t) > 0 && !RE_IMAGEM.test(arquivo) ? ['-ss', t] : [];
  return { entrada: [...busca, '-i', arquivo], leitura: await leituraDeCor(arquivo) };
}

async function leituraDeCor(arquivo: string): Promise<string[]> {
  const info = await sondarMidia(arquivo);
  // Most need no closer look.
  if (!info || info.primaries || Math.max(info.largura, info.altura) < 720) return [];
  const matriz = await matrizDe(arquivo);
  return matriz ? [`setparams=colorspace=${matriz}`] : [];
}

/** What the filter `colorspace` reads, by ffmpeg's names. */
const MATRIZES: readonly string[] = ['bt709', 'fcc', 'bt470bg', 'smpte170m', 'smpte240m', 'bt2020nc'];

/** Null for what ffmpeg judges better by itself: pictures in RGB or grey, rare matrices. Never fails. */
export async function matrizDe(arquivo: string): Promise<string | null> {
  const pergunta = ['-v', 'error', '-select_streams', 'v:0', '-show_entries'];
  const campos = ['stream=height,pix_fmt,color_space', '-of', 'json'];
  try {
    return escolher(JSON.parse(await probe([...pergunta, ...campos, resolve(arquivo)])));
  } catch {
    return null;
  }
}

type Resposta = { streams?: { height?: number; pix_fmt?: string; color_space?: string }[] };

function escolher({ streams }: Resposta): string | null {
  // As they are stored: a phone held upright only says how to turn them.
  const { height: linhas = 0, pix_fmt = '', color_space } = streams?.[0] ?? {};
  if (!/^(?:yuv|nv|p0)/.test(pix_fmt)) return null;
  // What carries one label may lack another: the frames of JPEG cameras only tell this one.
  if (color_space === undefined) return linhas < 720 ? 'smpte170m' : 'bt709';
  return MATRIZES.includes(color_space) ? color_space : null;
}
