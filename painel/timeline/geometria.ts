// Where things stand on the canvas. Painting and hit testing both ask here, so that what is seen is what
// the pointer takes.

import { chavesVistas, soEnquadram } from '../../comum/chaves.ts';
import { arredondar, limitar, numero } from '../../comum/numeros.ts';
import {
  type Cartela,
  type Chave,
  type Clipe,
  duracaoBruta,
  duracaoNaTimeline,
  fimNoArquivo,
  TIPOS_DE_TRILHA,
  type Trilha,
} from '../../comum/projeto.ts';
import { TL } from './estado.ts';
import { ALTURA_MAX, ALTURA_MIN, ALTURA_VISAO, TELA } from './medidas.ts';

export type Caixa = { x: number; y: number; w: number; h: number };

/** A track's row: from `topo`, included, to `topo + altura`, excluded. */
export type Linha = { trilha: Trilha; iTrilha: number; topo: number; altura: number };

/** A pause inside a clip's cut: `x0` and `x1` on the canvas, `inicio` and `fim` in seconds of the file. */
export type Vao = { x0: number; x1: number; inicio: number; fim: number; duracao: number };

const MENOR_LINHA = 22;
/** How far above a clip's bottom edge its keyframes stand. */
const Y_CHAVES = 32;

export function px(segundos: number): number {
  return (segundos - TL.deslocamento) * TL.escala;
}

export function seg(x: number): number {
  return x / TL.escala + TL.deslocamento;
}

export const trilhas = (): readonly Trilha[] => TL.projeto?.trilhas ?? [];

/** Clamped here and never in the project: an absurd stored height must not take over the canvas. */
export function alturaBase(trilha: Trilha): number {
  const padrao = (TIPOS_DE_TRILHA[trilha.tipo] ?? TIPOS_DE_TRILHA.video).altura;
  return limitar(numero(trilha.altura) || padrao, ALTURA_MIN, ALTURA_MAX);
}

export function alturaDe(trilha: Trilha): number {
  return Math.max(MENOR_LINHA, Math.round(alturaBase(trilha) * TL.zoomV));
}

export function topoDe(iTrilha: number): number {
  return TL.alturaRegua - TL.deslocamentoY + somarAlturas(trilhas().slice(0, Math.max(0, iTrilha)));
}

export function alturaTotalTrilhas(): number {
  return somarAlturas(trilhas());
}

/** Every track's row from the top down, hidden and locked ones included. */
export function linhas(): Linha[] {
  let topo = topoDe(0);
  return trilhas().map((trilha, iTrilha) => {
    const linha = { trilha, iTrilha, topo, altura: alturaDe(trilha) };
    topo += linha.altura;
    return linha;
  });
}

export function linhaDaTrilha(id: string): Linha | undefined {
  return linhas().find(({ trilha }) => trilha.id === id);
}

/** Where the overview strip begins. */
export const topoDaVisao = (): number => TELA.altura - ALTURA_VISAO;

/** The vertical scroll at which the last row ends on the overview strip. */
export function rolagemMaxima(): number {
  return Math.max(0, alturaTotalTrilhas() - (topoDaVisao() - TL.alturaRegua));
}

/** Seconds that the canvas's width holds. */
export const trechoVisivel = (): number => TELA.largura / TL.escala;

/** The part of a row that its clips fill. */
export function faixaDosClipes({ topo, altura }: Linha): Pick<Caixa, 'y' | 'h'> {
  return { y: topo + 3, h: altura - 7 };
}

/** `inicio` is for the painter, who may show a clip on its way; the pointer takes it where it really is. */
export function caixaDoClipe(linha: Linha, clipe: Clipe, inicio = clipe.inicio): Caixa {
  const { y, h } = faixaDosClipes(linha);
  return { x: px(inicio), y, w: duracaoNaTimeline(clipe) * TL.escala, h };
}

export function caixaDaCartela({ topo, altura }: Linha, { inicio, fim }: Cartela): Caixa {
  return { x: px(inicio), y: topo + 5, w: (fim - inicio) * TL.escala, h: altura - 10 };
}

/** The x at which the fade-in ends and the fade-out begins; the clip's own edges without fades. */
export function alcasDeFade(clipe: Clipe, { x, w }: Caixa): { entrada: number; saida: number } {
  const largura = (fade: number) => limitar(numero(fade) * TL.escala, 0, w);
  return { entrada: x + largura(clipe.fadeEntrada), saida: x + w - largura(clipe.fadeSaida) };
}

/** The y of the keyframe row; null in a box too low to show one. */
export function yDasChaves({ y, h }: Pick<Caixa, 'y' | 'h'>): number | null {
  return h - Y_CHAVES >= 4 ? y + h - Y_CHAVES : null;
}

/**
 * `chaves` are all that the clip shows. One that only tells where the clip stands is at its start: elsewhere it would lie where
 * one takes hold of the clip.
 */
export function xDaChave({ x, w }: Caixa, { t }: Chave, chaves: readonly Chave[]): number {
  return soEnquadram(chaves) ? x : x + limitar(numero(t) * TL.escala, 0, w);
}

/** A clip's keyframes; a file written elsewhere may hold anything in their place. */
export function chavesDe(clipe: Clipe): Chave[] {
  return Array.isArray(clipe.chaves) ? clipe.chaves.filter(Boolean) : [];
}

/** The clip's own records on which the view depends while it lasts, in time order. */
export function chavesAVista(clipe: Clipe): Chave[] {
  const emOrdem = chavesDe(clipe).toSorted((a, b) => a.t - b.t);
  return chavesVistas(emOrdem, 0, duracaoNaTimeline(clipe));
}

/** The measured pauses that lie in the cut of a clip drawn from `x`, `w` wide, and are wide enough to see. */
export function vaosDoClipe(clipe: Clipe, x: number, w: number): Vao[] {
  const porSegundo = w / duracaoBruta(clipe);
  return (clipe._silencios ?? []).flatMap((pausa) => {
    const inicio = Math.max(clipe.entrada, pausa.inicio);
    const fim = Math.min(fimNoArquivo(clipe), pausa.fim);
    const [de, ate] = [(inicio - clipe.entrada) * porSegundo, (fim - clipe.entrada) * porSegundo];
    if (fim - inicio < 0.02 || ate - de < 2) return [];
    const [x0, x1] = clipe.reverso ? [x + w - ate, x + w - de] : [x + de, x + ate];
    return [{ x0, x1, inicio, fim, duracao: arredondar(fim - inicio, 2) }];
  });
}

function somarAlturas(lista: readonly Trilha[]): number {
  return lista.reduce((soma, trilha) => soma + alturaDe(trilha), 0);
}
