// What can be drawn on an image of text, in its pixels.

export type Tela = { largura: number; altura: number };

/** A colour is "#RRGGBB", or "#RRGGBBAA" for one that lets something through. */
type Tinta = {
  fonte: string;
  tamanho: number;
  cor: string;
  /** The outline around the letters. */
  borda?: { largura: number; cor: string } | undefined;
  sombra?: { x: number; y: number; cor: string } | undefined;
};

/** A box with round corners, which both lie inside it. */
export type Fundo = {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
  /** At most half the box's height. */
  raio: number;
  cor: string;
};

/** A text, by its left edge and the top of its capitals. Without a text it is only its box. */
export type Item = Tinta & { texto: string; x: number; y: number; fundo?: Fundo };

/** A stretch of text that one font draws, by its left edge and the line on which it stands. */
export type Escrita = Tinta & { texto: string; x: number; base: number };

export type Pintura = Tela & {
  destino: string;
  /** They all lie below the letters. */
  fundos: readonly Fundo[];
  escritas: readonly Escrita[];
};

export type Desenhador = {
  nome: 'ffmpeg' | 'pillow';
  /** Of a text that this font file draws alone. */
  larguraDe(fonte: string, tamanho: number, texto: string): Promise<number>;
  /** The height of a capital without an accent. */
  maiuscula(fonte: string, tamanho: number): Promise<number>;
  pintar(pintura: Pintura): Promise<unknown>;
};
