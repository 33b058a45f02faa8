// How ffmpeg has to read the person's films and photos, so that one frame of them shows its own colours.

import { RE_IMAGEM } from '../../../comum/midia.ts';
import { buscar, origemDe } from './busca.ts';
import { type Pergunta, probe, semSequencia } from './ff.ts';
import { curto, decimais, EM_PIXELS_QUADRADOS } from './grafo.ts';
import { sondarMidia } from './midias.ts';
import { antesDaChave, quadrosEntre } from './pacotes.ts';
import { EM_RGBA, type FaixaDeImagem, lerMatriz } from './rec709.ts';
import { sondar } from './sonda.ts';

/** ffmpeg's input, and the filters that go before all others. */
export type FonteDeQuadro = { entrada: readonly string[]; leitura: readonly string[] };

/** The frame at `segundo`, which may come as text; 0 gives the first one. */
export async function quadroEm(arquivo: string, segundo: unknown): Promise<FonteDeQuadro> {
  const t = Number(curto(segundo, 't'));
  // A photo is the same at every moment, but ffmpeg finds it only at the first.
  const foto = RE_IMAGEM.test(arquivo);
  const { entrada, leitura } = await chegarA(arquivo, foto ? 0 : Math.max(0, t));
  return {
    entrada: [...entrada, ...semSequencia(arquivo), '-i', arquivo],
    leitura: [...leitura, ...(await leituraDeCor(arquivo)), ...(foto ? [] : EM_PIXELS_QUADRADOS)],
  };
}

/**
 * ffmpeg's arguments for a moment after which no frame begins: the rate is low, or the sound outlasts the
 * picture. They give every frame from the last keyframe on, so an image written with `-update` holds the last.
 */
export function ateOUltimoQuadro(entrada: readonly string[], filtros: string): string[] {
  return ['-noaccurate_seek', ...entrada, '-vf', `trim=end=1,${filtros}`, '-fps_mode', 'passthrough'];
}

/** By their names alone, which spares most files a probe. */
const RE_SEM_INDICE = /\.(?:ts|m2ts|mts|mpe?g|vob|og[gv])$/i;

/** Without an index a seek lands between keyframes, and gives the next one or none at all. */
async function chegarA(caminho: string, t: number): Promise<FonteDeQuadro> {
  // A file that can't be probed is left to the run that reads it.
  const info = t && RE_SEM_INDICE.test(caminho) ? await sondar(caminho).catch(() => null) : null;
  if (!info?.relogio) return { entrada: buscar(t), leitura: [] };
  const desde = antesDaChave(await quadrosEntre({ caminho, relogio: info.relogio }, t, t), t);
  return {
    entrada: buscar(desde, await origemDe(info.relogio)),
    leitura: [`trim=start=${decimais(t - desde, 6)}`],
  };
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
