// What the painters of cards share: the surface, the font on it, and the outline of letters.

import { correDaDireita } from '../../../comum/direcao.ts';
import type { Bloco, EmCena, Medidor, Retangulo } from '../../../comum/legendas.ts';
import { reducaoParaCaber } from '../../../comum/linhas.ts';

/** A card at a moment, on a frame of L×A pixels. */
export type Cena = EmCena & {
  ctx: CanvasRenderingContext2D;
  t: number;
  L: number;
  A: number;
  /** The font's families, as CSS lists them. */
  familias: string;
};

/** Sets the size of what is measured and drawn next, and gives the height of its capitals. */
export function usarTamanho({ ctx, familias }: Pick<Cena, 'ctx' | 'familias'>, tamanho: number): number {
  ctx.font = `700 ${tamanho}px ${familias}`;
  return ctx.measureText('H').actualBoundingBoxAscent;
}

/** Leaves the surface at the size that was measured last. */
export function medidorDe(cena: Pick<Cena, 'ctx' | 'familias'>): Medidor {
  const larguraDe = (texto: string): number => cena.ctx.measureText(texto).width;
  return (tamanho, textos) => {
    const maiuscula = usarTamanho(cena, tamanho);
    return { larguras: textos.map(larguraDe), espaco: larguraDe(' '), maiuscula };
  };
}

/** The part of its size at which a card is drawn so that its widest word, `tamanho` high, fits its line. */
export function reducaoDe(cena: Cena, textos: readonly string[], tamanho: number, limite: number): number {
  usarTamanho(cena, tamanho);
  return reducaoParaCaber(
    textos.map((texto) => cena.ctx.measureText(texto).width),
    limite,
  );
}

/** Half of the stroke lies under the letters, which are filled afterwards. */
export const larguraDoContorno = (tamanho: number): number => Math.max(2, 0.18 * tamanho);

/** Centred on `x`, standing on `y`. */
export function escrever(
  ctx: CanvasRenderingContext2D,
  texto: string,
  { x = 0, y, cor, contorno = 0 }: { x?: number; y: number; cor: string; contorno?: number },
): void {
  // Marks at its ends stand where its script has them.
  ctx.direction = correDaDireita(texto) ? 'rtl' : 'ltr';
  if (contorno) {
    ctx.lineWidth = contorno;
    ctx.strokeStyle = 'rgb(0 0 0 / 0.92)';
    ctx.strokeText(texto, x, y);
  }
  // A colour that the canvas can't read would leave the previous one in place.
  ctx.fillStyle = '#FFFFFF';
  ctx.fillStyle = cor;
  ctx.fillText(texto, x, y);
}

/** Whatever `pintar` sets on the surface ends with it. */
export function isolar<T>(ctx: CanvasRenderingContext2D, pintar: () => T): T {
  ctx.save();
  try {
    return pintar();
  } finally {
    ctx.restore();
  }
}

/** Where a press takes hold of the block: a little beyond its letters. */
export function caixaDoBloco({ cx, cy, largura, linhas, passo }: Bloco, tamanho: number): Retangulo {
  const lado = Math.max(1, largura) / 2 + 0.3 * tamanho;
  return { x0: cx - lado, x1: cx + lado, y0: cy - passo / 2 - 4, y1: cy + (linhas - 0.5) * passo + 4 };
}
