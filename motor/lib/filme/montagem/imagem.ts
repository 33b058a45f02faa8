// The picture below the texts: every visible track is one stream of whole frames, laid over those before.

import { tempoParado } from '../../../../comum/projeto/duracao.ts';
import type { Projeto, Trilha } from '../../../../comum/projeto/tipos.ts';
import { decimais, linha } from '../../programas/grafo.ts';
import { comAlfa, semAlfa } from '../../programas/pix.ts';
import { desenharTomadas } from './desenho.ts';
import { type Camada, type Corrente, criarPista, type Pista } from './pistas.ts';
import { contarQuadros, emendar } from './quadros.ts';
import type { ContextoDeMontagem } from './tipos.ts';

type Quadro = ContextoDeMontagem & {
  /** Frames of the composition. */
  total: number;
};

/** Writes the composition's lines and gives its label. */
export async function comporImagem(
  partes: string[],
  projeto: Projeto,
  ctx: ContextoDeMontagem,
  duracao: number,
): Promise<string> {
  const trilhas = projeto.trilhas.filter(({ tipo, oculta }) => tipo === 'video' && !oculta);
  const fps = taxaDeComposicao(trilhas, ctx);
  const quadro = { ...ctx, fps, total: contarQuadros(duracao, fps) };
  const pistas = trilhas.map((trilha, t) => criarPista(trilha, `t${t}`, quadro));
  const camadas = empilhar(pistas, quadro);
  partes.push(...(await desenharTomadas(camadas, projeto, quadro)));
  const palco = compor(partes, camadas, quadro);
  return fps === ctx.fps ? palco : interpolar(partes, palco, ctx.fps, contarQuadros(duracao, ctx.fps));
}

/** Above it, sources that are slower than the film would stutter. */
const TAXA_COMUM = 30;
const TAXA_MINIMA = 24;

/**
 * The film's own frame rate or, when that is high and no source moves as fast, the rate of the fastest:
 * new frames can only be drawn between frames that differ.
 */
function taxaDeComposicao(trilhas: readonly Trilha[], { fps, fonteDe }: ContextoDeMontagem): number {
  const taxas = trilhas
    .flatMap(({ clipes }) => clipes)
    .filter((clipe) => !tempoParado(clipe))
    .map((clipe) => Math.round(fonteDe(clipe).info.fps) || TAXA_COMUM);
  const maior = Math.max(...taxas);
  return fps > TAXA_COMUM && taxas.length && maior < fps - 1 ? Math.max(TAXA_MINIMA, maior) : fps;
}

/** What there is to see, from the bottom up: nothing shows below an opaque picture of the film's length. */
function empilhar(pistas: readonly Pista[], { fundoTransparente, total }: Quadro): Camada[] {
  const cheias = pistas.filter(({ correntes }) => correntes.length > 0);
  const cobre = ({ transparente, correntes }: Pista): boolean =>
    !transparente && correntes.length === 1 && correntes[0]?.inicio === 0 && correntes[0].fim >= total;
  return cheias.slice(Math.max(0, cheias.findLastIndex(cobre))).map((pista, i) => ({
    ...pista,
    alfa: i > 0 || pista.transparente || fundoTransparente,
  }));
}

function compor(partes: string[], camadas: readonly Camada[], quadro: Quadro): string {
  const [base] = camadas;
  // The lowest track is the stage itself, unless the film's black has to show through it.
  const comoPalco = base?.alfa === quadro.fundoTransparente ? base : null;
  let palco = comoPalco
    ? correr(partes, comoPalco, quadro, quadro.total)
    : vazio(partes, 'palco', quadro.total, quadro.fundoTransparente, quadro);
  for (const camada of camadas) {
    if (camada !== comoPalco) palco = sobrepor(partes, palco, camada, quadro);
  }
  return palco;
}

function sobrepor(partes: string[], palco: string, camada: Camada, quadro: Quadro): string {
  const pista = correr(partes, camada, quadro);
  const saida = `${camada.marca}sobre`;
  // Half a frame early, where no rounding can reach a frame.
  const em = (n: number): string => decimais((n - 0.5) / quadro.fps, 3);
  const quando = camada.correntes.map(({ inicio, fim }) => `between(t,${em(inicio)},${em(fim)})`).join('+');
  const sobre = `overlay=0:0:eof_action=pass:repeatlast=0:enable='${quando}'`;
  partes.push(linha([palco, pista], [sobre], [saida]));
  return saida;
}

/** The track from the film's first frame on, empty in its gaps and on to the frame `ate`. */
function correr(partes: string[], camada: Camada, quadro: Quadro, ate = 0): string {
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
  { marca, tomadas, opacidade }: Corrente,
  alfa: boolean,
  { fps, pix }: ContextoDeMontagem,
): string[] {
  let trechos: string[] = [];
  let corridos = 0;
  for (const [k, { clipe, indice, quadros, passagem }] of tomadas.entries()) {
    corridos += quadros;
    // The chain's opacity comes on top, so the clip takes only what is missing to its own.
    const imagem = esmaecer(partes, `p${indice}`, Math.max(0, clipe.opacidade) / opacidade, pix);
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
    const antes = unir(partes, trechos, `${marca}c${k}`, fps);
    partes.push(linha([antes, imagem], [`xfade=${opcoes.join(':')}`, ...formato], [`${marca}j${k}`]));
    trechos = [`${marca}j${k}`];
  }
  if (opacidade === 1) return trechos;
  return [esmaecer(partes, unir(partes, trechos, `${marca}c`, fps), opacidade, pix)];
}

/** Gives the label of the stream at this opacity. */
function esmaecer(partes: string[], imagem: string, opacidade: number, pix: string): string {
  if (opacidade >= 1) return imagem;
  // Unless told, the filter cuts what is brighter than white, and ends in a format of its own choice.
  const clarear = `lutyuv=y=val:u=val:v=val:a=val*${decimais(opacidade, 3)}`;
  // Ten bits take a way by sixteen: dithered back, an even plane is noise, and a ProRes file ten times as large.
  const semRuido = 'scale=sws_dither=none';
  partes.push(linha([imagem], [clarear, semRuido, `format=${comAlfa(pix)}`], [`${imagem}pos`]));
  return `${imagem}pos`;
}

function unir(partes: string[], trechos: readonly string[], saida: string, fps: number): string {
  if (trechos.length === 1) return trechos[0]!;
  partes.push(emendar(trechos, saida, fps));
  return saida;
}

function vazio(partes: string[], saida: string, quadros: number, alfa: boolean, quadro: Quadro): string {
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

/** Once for the whole composition, since nothing else in a render costs as much. */
function interpolar(partes: string[], palco: string, fps: number, total: number): string {
  const filtros = [
    // It draws between two frames, also before the last one.
    'tpad=stop_mode=clone:stop=2',
    `minterpolate=fps=${fps}:mi_mode=mci:mc_mode=aobmc:me_mode=bidir:vsbmc=1`,
    `trim=end_frame=${total}`,
  ];
  partes.push(linha([palco], filtros, ['fpsx']));
  return 'fpsx';
}
