// How ffmpeg has to read the person's films and photos, so that one frame of them shows its own colours.

import { RE_IMAGEM } from '../../../comum/midia.ts';
import { buscar, origemDe } from './busca.ts';
import { coresDaFoto } from './cores-da-foto.ts';
import { type Pergunta, probe, semSequencia } from './ff.ts';
import { curto, decimais, EM_PIXELS_QUADRADOS } from './grafo.ts';
import { sondarMidia } from './midias.ts';
import { antesDaChave, quadrosEntre } from './pacotes.ts';
import { EM_RGBA, type FaixaDeImagem, lerMatriz } from './rec709.ts';
import { sondar } from './sonda.ts';

/** ffmpeg's input, and the filters that go before all others. */
export type FonteDeQuadro = { entrada: readonly string[]; leitura: readonly string[] };

/**
 * Seconds by which a frame may begin late. Who asks may have rounded to hundredths, and the clock of a
 * camcorder's file begins with its sound.
 */
const ATRASO = 0.01;

/**
 * Lets only the last frame of a stream pass. At one frame in eleven days all of them fall on the same one, and
 * each takes the place of the one before. They are numbered first, because a seek gives them times below 0,
 * which `fps` drops.
 */
const SO_O_ULTIMO = ['setpts=N/TB', 'fps=1/1000000:eof_action=pass'];

/** The frame that is on the screen at `segundo`, which may come as text; the last one from the film's end on. */
export async function quadroEm(arquivo: string, segundo: unknown): Promise<FonteDeQuadro> {
  const t = instanteEm(arquivo, segundo);
  if (!t) return comCores(arquivo, [], []);
  const { busca, falta } = await chegarA(arquivo, t);
  // Frames of a screen recording may last for minutes. One that begins too late is taken only if it is the first.
  const ateLa = `trim=end=${decimais(falta + ATRASO, 6)}:end_frame=1`;
  return comCores(arquivo, ['-noaccurate_seek', ...busca], [ateLa, ...SO_O_ULTIMO]);
}

/** All frames that begin at `segundo` or later. */
export async function quadrosDesde(arquivo: string, segundo: unknown): Promise<FonteDeQuadro> {
  const { busca, falta } = await chegarA(arquivo, instanteEm(arquivo, segundo));
  return comCores(arquivo, busca, falta ? [`trim=start=${decimais(falta, 6)}`] : []);
}

/** A photo is the same at every moment, but ffmpeg finds it only at the first. */
function instanteEm(arquivo: string, segundo: unknown): number {
  const t = Number(curto(segundo, 't'));
  return RE_IMAGEM.test(arquivo) ? 0 : Math.max(0, t);
}

async function comCores(
  arquivo: string,
  busca: readonly string[],
  leitura: readonly string[],
): Promise<FonteDeQuadro> {
  const cores = await leituraDeCor(arquivo);
  return {
    entrada: [...busca, ...semSequencia(arquivo), '-i', arquivo],
    leitura: [...leitura, ...cores, ...(RE_IMAGEM.test(arquivo) ? [] : EM_PIXELS_QUADRADOS)],
  };
}

/** By their names alone, which spares most files a probe. */
const RE_SEM_INDICE = /\.(?:ts|m2ts|mts|mpe?g|vob|og[gv])$/i;

/**
 * Reading begins `falta` seconds before `t`. Without an index a seek lands between keyframes, and gives the
 * next one or none at all.
 */
async function chegarA(caminho: string, t: number): Promise<{ busca: string[]; falta: number }> {
  // A file that can't be probed is left to the run that reads it.
  const info = t && RE_SEM_INDICE.test(caminho) ? await sondar(caminho).catch(() => null) : null;
  if (!info?.relogio) return { busca: buscar(t), falta: 0 };
  const desde = antesDaChave(await quadrosEntre({ caminho, relogio: info.relogio }, t, t), t);
  return { busca: buscar(desde, await origemDe(info.relogio)), falta: t - desde };
}

async function leituraDeCor(arquivo: string): Promise<readonly string[]> {
  const daFoto = await coresDaFoto(arquivo);
  if (daFoto.length) return daFoto;
  const info = await sondarMidia(arquivo);
  // A PNG may have a palette.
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
