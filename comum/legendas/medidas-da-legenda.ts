// Sizes and place of a card whose words light up, alike for the preview and for every way to export one.

import { reduzido } from '../linhas.ts';
import { arredondar, limitar, numero } from '../numeros.ts';
import { escritaSemBrancos } from '../palavras.ts';
import type { Cartela } from '../projeto/tipos.ts';
import type { EstiloClassico } from './estilos.ts';

/** Where a card's middle stands, as a fraction of the frame's height: a little lower than titles do. */
const ANCORA: ReadonlyMap<string, number> = new Map([
  ['topo', 0.16],
  ['centro', 0.5],
  ['baixo', 0.76],
]);

/** Lines are broken at this fraction of the frame's width. */
export const LARGURA_DA_LINHA = 0.84;

/** In pixels. */
export type MedidasDaLegenda = {
  /** Text size of a resting word. */
  base: number;
  contorno: number;
  /** Between words. */
  espaco: number;
  /** From line to line. */
  passo: number;
  /** Margin of the card around its words. */
  respiro: number;
};

/** For these words in a frame L pixels wide; `reducao` comes from `reducaoParaCaber`. */
export function medidasDaLegenda(
  L: number,
  tamanho: number,
  { corpo = 0.075, contorno = 1, destaque }: Partial<EstiloClassico> = {},
  textos: readonly string[] = [],
  reducao = 1,
): MedidasDaLegenda {
  const base = reduzido(Math.max(16, Math.floor(L * corpo * tamanho)), reducao);
  const borda = Math.max(3, Math.floor(base * 0.11 * contorno));
  return {
    base,
    contorno: borda,
    // A box must not touch the neighbour's outline. Where no blanks are written, only the outlines keep apart.
    espaco: Math.floor(base * (destaque === 'caixa' ? 0.5 : textos.some(escritaSemBrancos) ? 0.1 : 0.28)),
    passo: Math.floor(base * 1.3),
    respiro: 3 * borda + Math.floor(base * 0.42),
  };
}

/** The upper left corner of a card: centred and clear of the edges, then moved as the person moved it. */
export function colocarLegenda(
  { largura, altura }: { largura: number; altura: number },
  { L, A }: { L: number; A: number },
  cartela: Pick<Cartela, 'posicao' | 'deslocaX' | 'deslocaY'>,
): { x: number; y: number } {
  const margem = Math.floor(0.02 * A);
  const y = Math.floor(A * (ANCORA.get(cartela.posicao) ?? 0.5) - altura / 2);
  return {
    x: Math.floor((L - largura) / 2) + arredondar(numero(cartela.deslocaX) * L),
    y: limitar(y, margem, Math.max(margem, A - altura - margem)) + arredondar(numero(cartela.deslocaY) * A),
  };
}
