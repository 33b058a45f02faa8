// The takes of a track, joined by cuts, transitions and gaps into one stream of whole frames.

import { decimais, linha } from '../../programas/grafo.ts';
import { comAlfa, semAlfa } from '../../programas/pix.ts';
import { type Camada, type Corrente, vazado } from './pistas.ts';
import { emendar } from './quadros.ts';
import type { ContextoDeMontagem } from './tipos.ts';

/** The track from the film's first frame on, empty in its gaps and on to the frame `ate`. */
export function correr(partes: string[], camada: Camada, quadro: ContextoDeMontagem, ate = 0): string {
  const { marca, correntes, alfa } = camada;
  const trechos: string[] = [];
  let corridos = 0;
  const esperar = (proximo: number): void => {
    if (proximo <= corridos) return;
    trechos.push(vazio(partes, `${marca}v${trechos.length}`, proximo - corridos, alfa, quadro));
  };
  for (const corrente of correntes) {
    esperar(corrente.inicio);
    trechos.push(...juntar(partes, corrente, alfa, quadro));
    corridos = corrente.fim;
  }
  esperar(ate);
  return unir(partes, trechos, marca, quadro.fps);
}

/** The chain as streams that follow each other: transitions need both sides in one, cuts don't. */
function juntar(
  partes: string[],
  { marca, fitas, opacidade }: Corrente,
  alfa: boolean,
  { fps, pix }: ContextoDeMontagem,
): string[] {
  let trechos: string[] = [];
  let corridos = 0;
  // A transition would mix in the colours that lie hidden in the holes, such as the green behind a person.
  const comFuros =
    alfa && fitas.some(({ passagem }) => passagem) && fitas.some(({ clipe, fonte }) => vazado(clipe, fonte));
  for (const [k, { clipe, indice, quadros, passagem }] of fitas.entries()) {
    corridos += quadros;
    // The joined clips are made `opacidade` see-through together, below. A clip that is fainter gets the rest here.
    const clara = esmaecer(partes, `p${indice}`, Math.max(0, clipe.opacidade) / opacidade, pix);
    const imagem = comFuros ? pesar(partes, clara, 'premultiply', pix) : clara;
    if (!passagem) {
      trechos.push(imagem);
      continue;
    }
    const { transicao, quadros: sobreposta } = passagem;
    corridos -= sobreposta;
    const em10Bits = pix.includes('10') ? transicao.exprEm10Bits : undefined;
    const expr = em10Bits ?? transicao.expr;
    // Left to itself, FFmpeg 5 would run the transition in sixteen bits.
    const formato = em10Bits ? [`format=${alfa ? 'yuva' : 'yuv'}444p10le`] : [];
    const opcoes = [
      `transition=${transicao.x}`,
      `duration=${decimais(sobreposta / fps, 3)}`,
      `offset=${decimais((corridos - quadros) / fps, 3)}`,
      ...(expr ? [`expr=${expr}`] : []),
    ];
    const antes = unir(partes, trechos, `${marca}c${k}`, fps, corridos - quadros + sobreposta);
    partes.push(linha([antes, imagem], [`xfade=${opcoes.join(':')}`, ...formato], [`${marca}j${k}`]));
    trechos = [`${marca}j${k}`];
  }
  if (comFuros) trechos = trechos.map((trecho) => pesar(partes, trecho, 'unpremultiply', pix));
  if (opacidade === 1) return trechos;
  return [esmaecer(partes, unir(partes, trechos, `${marca}c`, fps), opacidade, pix)];
}

/** Gives the label of the stream whose colours count as much as they are seen, or again whole. */
function pesar(
  partes: string[],
  imagem: string,
  filtro: 'premultiply' | 'unpremultiply',
  pix: string,
): string {
  const formato = `format=yuva444p${pix.includes('10') ? '10le' : ''}`;
  partes.push(linha([imagem], [formato, `${filtro}=inplace=1`], [`${imagem}${filtro[0]}m`]));
  return `${imagem}${filtro[0]}m`;
}

/** Gives the label of the stream at this opacity. */
function esmaecer(partes: string[], imagem: string, opacidade: number, pix: string): string {
  if (opacidade >= 1) return imagem;
  // Unless told, the filter cuts what is brighter than white, and ends in a format of its own choice.
  const clarear = `lutyuv=y=val:u=val:v=val:a=val*${decimais(opacidade, 3)}`;
  // ffmpeg takes a 10-bit picture through 16 bits here. Dithering on the way back would turn even areas into
  // noise, which makes a ProRes file ten times as large.
  const semRuido = 'scale=sws_dither=none';
  partes.push(linha([imagem], [clarear, semRuido, `format=${comAlfa(pix)}`], [`${imagem}pos`]));
  return `${imagem}pos`;
}

/** With `quadros`, their number, the end of the stream comes apart from its last frame. */
function unir(
  partes: string[],
  trechos: readonly string[],
  saida: string,
  fps: number,
  quadros?: number,
): string {
  if (trechos.length === 1) return trechos[0]!;
  // When both come at once, the `xfade` of FFmpeg 5 drops that frame, and leaves a hole of one in its times.
  const fim = quadros ? ['tpad=stop=1:stop_mode=clone', `trim=end_frame=${quadros}`] : [];
  partes.push(emendar(trechos, saida, fps, fim));
  return saida;
}

export function vazio(
  partes: string[],
  saida: string,
  quadros: number,
  alfa: boolean,
  quadro: ContextoDeMontagem,
): string {
  const { L, A, fps, pix } = quadro;
  const filtros = [
    `color=c=black${alfa ? '@0.0' : ''}:s=${L}x${A}:r=${fps}`,
    // Right behind the source, which then draws in it: a later conversion would make it opaque.
    `format=${alfa ? comAlfa(pix) : semAlfa(pix)}`,
    'setsar=1',
    `trim=end_frame=${quadros}`,
  ];
  partes.push(linha([], filtros, [saida]));
  return saida;
}
