// A still picture of the film: a frozen frame, a photo or a mask. It is kept as bare pixels, because
// ffmpeg decodes a looped image anew for each frame (a phone's photo takes twice as long as it stands),
// and on the way through RGB its colours would no longer be those of the clip that it was taken from.

import { stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { GRAO, lerEsparso } from '../../lib/clipe/esparso.ts';
import { buscar } from '../../lib/programas/busca.ts';
import { semSequencia } from '../../lib/programas/ff.ts';
import { decimais, EM_REC709, tempo } from '../../lib/programas/grafo.ts';
import { yuvDe } from '../../lib/programas/pix.ts';
import { comoVideo, EM_RGBA, opcoesDeRecalculo } from '../../lib/programas/rec709.ts';
import type { InfoDeMidia } from '../../lib/programas/sonda.ts';
import { rodarAuxiliar } from './auxiliar.ts';
import type { Busca } from './fontes.ts';
import { trechoEm } from './trecho.ts';

export type Parado = {
  arquivo: string;
  pix: string;
  largura: number;
  altura: number;
  /** Tells later conversions how its colours are meant. */
  cores: string[];
};

export type PedidoDeParado = {
  /** Where the pixels go. */
  arquivo: string;
  /** Seconds of the source; null for an image. */
  instante: number | null;
  /** Where to read from, when a seek to the instant would miss its picture. */
  busca?: Busca | null;
  /** As `buscar` takes it. */
  origemDoTempo?: number | undefined;
  filtros: readonly string[];
  /** ffmpeg's options for a film that is see-through in places. */
  furos?: readonly string[] | undefined;
  /** By which its colours are numbers, whatever the file says or doesn't. */
  matriz?: string;
  signal?: AbortSignal | undefined;
};

/** The picture at an instant, or the last one when the file ends before the next. */
export async function parar(origem: string, pedido: PedidoDeParado): Promise<Parado> {
  const { arquivo, matriz, origemDoTempo, furos = [], signal } = pedido;
  for (const { de, recuo, achar } of tentativas(pedido)) {
    const filtros = [...achar, ...pedido.filtros, 'showinfo'];
    const { stderr } = await rodarAuxiliar(
      [
        ...['-v', 'info', ...furos, ...buscar(de, origemDoTempo)],
        ...[...semSequencia(origem), '-i', origem, '-map', '0:v:0'],
        ...['-vf', `${EM_REC709};${filtros.join(',')}`, '-frames:v', '1', '-f', 'rawvideo', arquivo],
      ],
      recuo,
      signal,
    );
    const quadro = lerQuadro(stderr, matriz);
    if (quadro && (await stat(arquivo)).size) return { arquivo, ...quadro };
  }
  throw new Error(`não há nenhuma imagem em "${basename(origem)}" neste ponto. Nada foi gerado.`);
}

/** Reading begins at `de`, `recuo` seconds before the instant, and the filters `achar` pass the picture on first. */
type Tentativa = { de: number; recuo: number; achar: string[] };

function tentativas({ instante, busca }: PedidoDeParado): Tentativa[] {
  if (instante === null) return [{ de: 0, recuo: 0, achar: [] }];
  if (busca) {
    const trecho = trechoEm(
      { de: busca.desde, ate: instante },
      { de: instante, ate: instante + GRAO, busca },
    );
    const achar = busca.esparsa ? lerEsparso(trecho, 1 / GRAO) : esperarPor(trecho.de);
    return [{ de: busca.desde, recuo: trecho.de, achar }];
  }
  // Further back only when needed: to find the last frame, all from there on are decoded.
  return [0, 2, instante].map((recuo) => {
    const de = Math.max(0, instante - recuo);
    return { de, recuo, achar: recuo ? esperarPor(instante - de) : [] };
  });
}

/** The last frame stands for as long as it takes. */
function esperarPor(segundos: number): string[] {
  const ate = tempo(segundos);
  return [`tpad=stop_mode=clone:stop_duration=${ate}`, `trim=start=${ate}`];
}

/** A clip's frame keeps the very numbers that the clip has in the film. */
export function comoClipe(info: InfoDeMidia): readonly string[] {
  const leitura = comoVideo(info);
  return leitura.length ? leitura : [`format=${yuvDe(info)}`];
}

/** A photo's colours are coded in another way; and it needs no more pixels than it takes to fill the frame. */
export function comoFoto(L: number, A: number, info: InfoDeMidia, cores: readonly string[] = []): string[] {
  const largura = `w='min(iw,ceil(max(${L},${A}*iw/ih)))':h=-1`;
  return [
    ...(info.paleta && !cores.length ? EM_RGBA : cores),
    `scale=${largura}:flags=lanczos+accurate_rnd+full_chroma_int:${opcoesDeRecalculo()}`,
    `format=${yuvDe(info)}`,
  ];
}

/** From what the `showinfo` filter says about the frame that was written. */
function lerQuadro(registro: string, matriz?: string): Omit<Parado, 'arquivo'> | null {
  const [, pix = '', largura, altura] = / fmt:(\w+) .*? s:(\d+)x(\d+) /.exec(registro) ?? [];
  if (!pix) return null;
  const [, faixa, dita] = /color_range:(\S+) color_space:(\S+)/.exec(registro) ?? [];
  const cores = { '-color_range': faixa, '-colorspace': matriz ?? dita };
  return {
    pix,
    largura: Number(largura),
    altura: Number(altura),
    cores: Object.entries(cores).flatMap(([opcao, valor]) =>
      valor && !['unknown', 'reserved', 'gbr'].includes(valor) ? [opcao, valor] : [],
    ),
  };
}

/** ffmpeg's input that shows the picture for so many seconds. */
export function mostrar(
  { arquivo, pix, largura, altura, cores }: Parado,
  segundos: number,
  fps: number,
): string[] {
  return [
    ...['-f', 'image2', '-pattern_type', 'none', '-c:v', 'rawvideo', ...cores],
    ...['-pixel_format', pix, '-video_size', `${largura}x${altura}`, '-framerate', String(fps)],
    ...['-loop', '1', '-t', decimais(segundos, 3), '-i', arquivo],
  ];
}
