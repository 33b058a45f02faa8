// The alpha plane of a clip: its cut-out mask or chroma key, times its keyframed opacity.

import type { Chroma, Clipe } from '../../../../comum/projeto/tipos.ts';
import { decimais, linha, tempo } from '../../programas/grafo.ts';
import { filtroChroma, normalizarRecorte, refinamentos } from '../recorte.ts';
import { expressaoOpacidade, opacidadeAnimada } from '../transformar.ts';
import { barras, comFundo, SEM_BARRAS } from './enquadrar.ts';
import { type ContextoDeQuadro, geometria } from './geometria.ts';
import { camera } from './movimento.ts';

/** Grey lines of a graph and the label where they end: white where the picture stays. */
export type Alfa = { partes: string[]; rotulo: string };

/** The label where a clip's mask is read; with `chroma`, a copy of the picture that is keyed first. */
export type FonteDeMascara = { rotulo: string; chroma: Chroma | null; arredondadaDesde?: number | undefined };

/** Ticks a second in which the frames of every common rate, NTSC included, fall on whole numbers. */
export const TIQUES = 120_000;

/** The clip's alpha plane at the output's size and rate, or null when the clip is opaque. */
export function alfaDoClipe(
  clipe: Clipe,
  ctx: ContextoDeQuadro,
  indice: string,
  fonte: FonteDeMascara | null,
): Alfa | null {
  const mascara = fonte && mascaraDoClipe(clipe, ctx, indice, fonte);
  return multiplicar(mascara, opacidadeDoClipe(clipe, ctx, indice), `mm${indice}`);
}

/** What two planes leave of the picture together. */
export function multiplicar(a: Alfa | null, b: Alfa | null, rotulo: string): Alfa | null {
  if (!a || !b) return a ?? b;
  const produto = linha([a.rotulo, b.rotulo], ['blend=all_mode=multiply'], [rotulo]);
  return { partes: [...a.partes, ...b.partes, produto], rotulo };
}

/** The mask, after the very geometry of the picture and nothing that touches colour. */
function mascaraDoClipe(
  clipe: Clipe,
  ctx: ContextoDeQuadro,
  indice: string,
  { rotulo: fonte, chroma, arredondadaDesde }: FonteDeMascara,
): Alfa {
  const movimento = camera(clipe, ctx, true);
  const enquadrada = `pre_fim${indice}m`;
  const partes = geometria(clipe, ctx, {
    indice: `${indice}m`,
    fonte,
    saida: enquadrada,
    // Where the picture has a blurred fill the mask has bars: the fill becomes transparent.
    encaixe: comFundo(ctx.encaixe) ? 'barras' : ctx.encaixe,
    antes: chroma ? [filtroChroma(chroma)] : emTemposExatos(arredondadaDesde),
    taxa: movimento.antes,
    camera: movimento,
    depois: [
      // In a grey picture `pad` draws black as 16, and a veil of the fill would stay.
      'format=yuv420p',
      ...(ctx.encaixe === SEM_BARRAS ? [barras(...movimento.quadro)] : []),
      ...movimento.filtros,
    ],
  });
  const ajustes = chroma ? [] : refinamentos(normalizarRecorte(clipe.recorte), Math.min(ctx.L, ctx.A));
  const rotulo = `ma${indice}`;
  const fim = linha([enquadrada], ['setsar=1', 'format=gray', 'settb=AVTB', ...ajustes], [rotulo]);
  return { partes: [...partes, fim], rotulo };
}

/**
 * Gives a mask's frames back the times that Matroska rounded to milliseconds. From 60 frames a second to 30,
 * every other frame lies halfway between two of the output, and mask and picture would keep different ones.
 */
export function emTemposExatos(desde: number | undefined): string[] {
  if (desde === undefined) return [];
  const entrada = tempo(desde);
  const exato = `round((T+${entrada})*FRAME_RATE)/FRAME_RATE-${entrada}`;
  // The frame's time and the seek are each rounded by half a millisecond at most.
  return [`settb=1/${TIQUES}`, `setpts='round(if(lt(abs(${exato}-T),0.0011),${exato},T)/TB)'`];
}

function opacidadeDoClipe(
  clipe: Clipe,
  { L, A, fps, duracaoFinal }: ContextoDeQuadro,
  indice: string,
): Alfa | null {
  if (!opacidadeAnimada(clipe.chaves, duracaoFinal)) return null;
  const duracao = decimais(Math.max(0.1, duracaoFinal), 3);
  const rotulo = `mk${indice}`;
  const filtros = [
    // The whole frame has one value: 16 pixels a side are enough to work it out.
    `color=c=white:s=16x16:r=${fps}:d=${duracao}`,
    'format=gray',
    `geq=lum='255*${expressaoOpacidade(clipe.chaves, duracaoFinal)}'`,
    `scale=${L}:${A}:flags=bilinear`,
    'format=gray',
  ];
  return { partes: [linha([], filtros, [rotulo])], rotulo };
}

/**
 * For a picture that is see-through in places, as a logo is: gives its holes, and leads an opaque copy through the filters
 * `depois` to the label `saida`. Some filters of colour know no alpha plane, and others draw grain in it.
 */
export function separarFuros({
  furada,
  indice,
  saida,
  depois,
}: {
  furada: string;
  indice: string;
  saida: string;
  depois: readonly string[];
}): Alfa {
  const rotulo = `fg${indice}`;
  const partes = [
    // Before the copies part, or the format of the opaque one would rule.
    linha([furada], ['format=yuva444p', 'split=2'], [`if${indice}`, `fu${indice}`]),
    linha([`if${indice}`], ['format=yuv444p', ...depois], [saida]),
    linha([`fu${indice}`], ['alphaextract', 'format=gray'], [rotulo]),
  ];
  return { partes, rotulo };
}
