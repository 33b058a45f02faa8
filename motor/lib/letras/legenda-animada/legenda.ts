// A card with the questions answered that every style asks: what its words say, when each is lit, and
// which font holds all their letters.

import { type Janela, janelas } from '../../../../comum/legendas.ts';
import { numero } from '../../../../comum/numeros.ts';
import type { Cartela } from '../../../../comum/projeto/tipos.ts';
import { type FonteDoTexto, fonteParaTexto } from '../fontes.ts';

export type Quadro = { L: number; A: number; fps: number };

export type Legenda = Quadro & {
  cartela: Cartela;
  textos: string[];
  janelas: Janela[];
  /** Seconds of the timeline. */
  inicio: number;
  fim: number;
  cor: string;
  corAtiva: string;
  /** Null on a machine without any font. */
  fonte: FonteDoTexto | null;
};

/** Null for a card without a visible word. */
export async function lerLegenda(cartela: Cartela, { L, A, fps }: Quadro): Promise<Legenda | null> {
  const palavras = cartela.palavras ?? [];
  const textos = palavras.map(({ texto }) => (cartela.maiusculas === false ? texto : texto.toUpperCase()));
  if (!textos.some((texto) => texto.trim())) return null;
  const tempos = janelas(cartela);
  return {
    cartela,
    L,
    A,
    fps,
    textos,
    janelas: tempos,
    inicio: numero(cartela.inicio),
    fim: numero(cartela.fim, tempos.at(-1)?.ate),
    cor: cartela.cor || '#FFFFFF',
    corAtiva: cartela.corAtiva || '#C6FF00',
    fonte: await fonteParaTexto(textos.join(' '), cartela.fonte),
  };
}
