// The filters that make a frame into a cover, and where its title stands.

import { FORMATOS } from '../../../../comum/capa.ts';
import type { Item } from '../../letras/desenhador.ts';
import { cor } from '../../letras/texto-ff.ts';
import { CONVERSAO_EXATA, curto } from '../../programas/grafo.ts';
import type { Desenho } from './opcoes.ts';

/** The size of the letters at which the lines are measured. */
export const TAMANHO_DA_MEDIDA = 100;

/** Pixels: the size of the letters, from one line to the next, and the top and height of all lines. */
export type Disposicao = { tamanho: number; passo: number; topo: number; altura: number };

export type Letreiro = Disposicao & {
  fonte: string;
  /** Widths of the lines at the size of the letters. */
  larguras: readonly number[];
};

/** Fills the format without bars or distortion, and lifts the picture a little. */
export function cadeiaDaImagem({ formato, contraste, saturacao }: Desenho): string[] {
  const { largura, altura } = FORMATOS[formato];
  return [
    `scale=${largura}:${altura}:force_original_aspect_ratio=increase:flags=lanczos+accurate_rnd+full_chroma_int`,
    // `eq` works in YUV. The title is drawn in RGB again, where its colours are exactly those asked for.
    'format=yuv444p',
    `crop=${largura}:${altura}`,
    `eq=contrast=${curto(contraste)}:saturation=${curto(saturacao)}`,
    `scale=${CONVERSAO_EXATA}`,
    'format=rgb24',
    'setsar=1',
  ];
}

/** `maisLarga` is the width of the widest line at `TAMANHO_DA_MEDIDA`. */
export function dispor({ formato, posicao, linhas }: Desenho, maisLarga: number): Disposicao {
  const capa = FORMATOS[formato];
  const queCabe = (TAMANHO_DA_MEDIDA * 0.86 * capa.largura) / Math.max(1, maisLarga);
  const teto = capa.altura * (linhas.length < 3 ? 0.22 : 0.17);
  const tamanho = Math.max(28, Math.round(Math.min(queCabe, teto)));
  const passo = Math.round(tamanho * 1.16);
  const altura = passo * linhas.length;
  const margem = Math.round(capa.altura * 0.06);
  const livre = capa.altura - altura;
  const topo = { topo: margem, centro: Math.round(livre / 2), rodape: livre - margem }[posicao];
  return { tamanho, passo, topo, altura };
}

/** What lies below the title, and its lines. */
export function comporTitulo(desenho: Desenho, letreiro: Letreiro): { fundo: string[]; linhas: Item[] } {
  const { fonte, larguras, tamanho, passo, topo } = letreiro;
  const { largura } = FORMATOS[desenho.formato];
  const linhas = desenho.linhas.map((texto, i) => ({
    texto,
    fonte,
    tamanho,
    ...tinta(desenho, tamanho),
    x: (largura - larguras[i]!) / 2,
    y: topo + i * passo,
  }));
  return { fundo: fundo(desenho, letreiro), linhas };
}

function tinta({ estilo, cor }: Desenho, tamanho: number): Pick<Item, 'cor' | 'borda' | 'sombra'> {
  if (estilo === 'bloco') return { cor: '#000000' };
  return {
    cor,
    borda: { largura: Math.max(3, Math.round(0.08 * tamanho)), cor: '#000000EB' },
    sombra: { x: 0, y: Math.max(2, Math.round(0.05 * tamanho)), cor: '#0000008C' },
  };
}

function fundo({ formato, estilo, corDestaque }: Desenho, { tamanho, topo, altura }: Disposicao): string[] {
  const barra = (respiro: number, tom: string): string =>
    `drawbox=x=0:y=${Math.max(0, topo - Math.round(tamanho * respiro))}:w=${FORMATOS[formato].largura}` +
    `:h=${altura + Math.round(tamanho * 2 * respiro)}:color=${tom}:t=fill`;
  if (estilo === 'faixa') return [barra(0.45, 'black@0.62')];
  return estilo === 'bloco' ? [barra(0.4, cor(corDestaque, 0.92))] : [];
}
