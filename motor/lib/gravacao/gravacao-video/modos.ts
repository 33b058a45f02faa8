// In which of its modes a camera is recorded. Left to itself, ffmpeg opens the one that the camera lists last on a
// Mac, and the first that will do on Windows: 320×240, or an upright cut.

import type { FonteDeGravacao } from '../../../../comum/api.ts';
import { MAQUINA, type Maquina } from '../../sistema/plataforma.ts';
import { type Listar, saidaDe } from '../listagens.ts';

export const FPS_VALIDOS: readonly number[] = [24, 25, 30, 50, 60];

export type ModoDaCamera = {
  /** As ffmpeg takes it: 1920x1080. */
  tamanho: string;
  /** What to ask for, by frame rate: a camera's 30 may be 29.97, and only that opens it. */
  taxas: ReadonlyMap<number, string>;
};

const [LARGURA, ALTURA] = [1920, 1080];

const PERGUNTAS: Partial<Record<NodeJS.Platform, (camera: FonteDeGravacao) => string[]>> = {
  // ffmpeg has no question for this, but lists the modes when it refuses one.
  darwin: ({ indice }) => ['-f', 'avfoundation', '-video_size', '1x1', '-i', `${indice}:none`],
  win32: (camera) => ['-f', 'dshow', '-list_options', 'true', '-i', `video=${nomeNoDshow(camera)}`],
};

export function nomeNoDshow({ nome, alternativo }: FonteDeGravacao): string {
  return alternativo ?? nome;
}

/** Null when the camera doesn't tell, or has no such mode: ffmpeg then chooses. */
export async function modoDaCamera(
  camera: FonteDeGravacao,
  { sistema }: Maquina = MAQUINA,
  listar: Listar = saidaDe,
): Promise<ModoDaCamera | null> {
  const perguntar = camera.simulada ? undefined : PERGUNTAS[sistema];
  return perguntar ? melhorModo(await listar(['-hide_banner', ...perguntar(camera)])) : null;
}

/** The largest landscape picture that fits into 1080p, with all the frame rates in which the camera gives it. */
function melhorModo(listagem: string): ModoDaCamera | null {
  const modos = lerModos(listagem)
    .filter(({ l, a, taxas }) => a < l && l <= LARGURA && a <= ALTURA && taxas.length)
    .toSorted((um, outro) => outro.l * outro.a - um.l * um.a);
  const [melhor] = modos;
  if (!melhor) return null;
  const iguais = modos.filter(({ l, a }) => l === melhor.l && a === melhor.a);
  const taxas = iguais.flatMap((modo) => modo.taxas).toSorted(([um], [outro]) => um - outro);
  return { tamanho: `${melhor.l}x${melhor.a}`, taxas: new Map(taxas) };
}

type Modo = { l: number; a: number; taxas: [fps: number, pedido: string][] };

function lerModos(listagem: string): Modo[] {
  const doMac = listagem.matchAll(/(\d+)x(\d+)@\[[\d.]+ ([\d.]+)\]fps/g);
  const doWindows = listagem.matchAll(/min s=\d+x\d+ fps=([\d.]+) max s=(\d+)x(\d+) fps=([\d.]+)/g);
  return [
    // A Mac's mode opens only with the highest of its rates.
    ...Array.from(doMac, ([, l, a, maior = '']): Modo => {
      const fps = Math.round(Number(maior));
      return { l: Number(l), a: Number(a), taxas: FPS_VALIDOS.includes(fps) ? [[fps, maior]] : [] };
    }),
    ...Array.from(doWindows, ([, menor, l, a, maior]): Modo => {
      const cabem = FPS_VALIDOS.filter((fps) => Number(menor) <= fps && fps <= Number(maior));
      return { l: Number(l), a: Number(a), taxas: cabem.map((fps) => [fps, `${fps}`]) };
    }),
  ];
}
