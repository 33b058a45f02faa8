// How ffmpeg has to read the person's films and photos, so that one frame of them shows its own colours.

import { RE_IMAGEM } from '../../../comum/midia.ts';
import { type Pergunta, probe, semSequencia } from './ff.ts';
import { curto, EM_PIXELS_QUADRADOS } from './grafo.ts';
import { sondarMidia } from './midias.ts';
import { EM_RGBA, type FaixaDeImagem, lerMatriz } from './rec709.ts';

/** ffmpeg's input, and the filters that go before all others. */
export type FonteDeQuadro = { entrada: readonly string[]; leitura: readonly string[] };

/** The frame at `segundo`, which may come as text; 0 gives the first one. */
export async function quadroEm(arquivo: string, segundo: unknown): Promise<FonteDeQuadro> {
  const t = curto(segundo, 't');
  // A photo is the same at every moment, but ffmpeg finds it only at the first.
  const busca = Number(t) > 0 && !RE_IMAGEM.test(arquivo) ? ['-ss', t] : [];
  const leitura = [...(await leituraDeCor(arquivo)), ...(RE_IMAGEM.test(arquivo) ? [] : EM_PIXELS_QUADRADOS)];
  return { entrada: [...busca, ...semSequencia(arquivo), '-i', arquivo], leitura };
}

async function leituraDeCor(arquivo: string): Promise<string[]> {
  const info = await sondarMidia(arquivo);
  // It may have a palette.
  if (info?.codecVideo === 'png') return [...EM_RGBA];
  // Most need no closer look.
  if (!info || info.primaries || Math.max(info.largura, info.altura) < 720) return [];
  const matriz = await matrizDe(arquivo);
  return matriz ? [`setparams=colorspace=${matriz}`] : [];
}

/** As `lerMatriz` gives it. Never fails. */
export async function matrizDe(arquivo: string): Promise<string | null> {
  const pergunta: Pergunta = { campos: 'stream=height,pix_fmt,color_space', faixas: 'v:0', como: 'json' };
  try {
    const { streams = [] }: Resposta = JSON.parse(await probe(arquivo, pergunta));
    return lerMatriz(streams[0] ?? {});
  } catch {
    return null;
  }
}

type Resposta = { streams?: FaixaDeImagem[] };
