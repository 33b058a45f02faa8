// Reads a reduced copy of a picture. It has the same levels as the whole, which in 4K is eight million pixels.

import { type Imagem, tamanhoDe } from '../gl/texturas.ts';
import type { Pixels } from './sinal.ts';

export const LARG_AMOSTRA = 240;

let leitura: OffscreenCanvasRenderingContext2D | null = null;

/** Null while there is no picture to read. `espelhada` swaps left and right. */
export function amostrar(fonte: Imagem | null | undefined, espelhada = false): Pixels | null {
  const tamanho = tamanhoDe(fonte);
  if (!fonte || !tamanho) return null;
  const l = Math.min(LARG_AMOSTRA, tamanho[0]);
  const a = Math.max(1, Math.round((tamanho[1] * l) / tamanho[0]));
  leitura ??= new OffscreenCanvas(l, a).getContext('2d', { willReadFrequently: true });
  if (!leitura) return null;
  const { canvas } = leitura;
  if (canvas.width !== l || canvas.height !== a) Object.assign(canvas, { width: l, height: a });
  leitura.setTransform(espelhada ? -1 : 1, 0, 0, 1, espelhada ? l : 0, 0);
  try {
    // The previous sample would show through a picture with transparent parts.
    leitura.clearRect(0, 0, l, a);
    leitura.drawImage(fonte, 0, 0, l, a);
    return { dados: leitura.getImageData(0, 0, l, a).data, l, a };
  } catch {
    // A frame that can't be read leaves the instruments empty until the next one.
    return null;
  }
}
