// The strokes that the scopes and the curves editor share. All measures are CSS pixels.

import type { Pixels } from './sinal.ts';

export type Tinta = CanvasRenderingContext2D;
export type Superficie = { tinta: Tinta; L: number; A: number };
export type Lugar = readonly [x: number, y: number];
export type Traco = { cor: string; largura?: number; tracejado?: number[] };

export const FUNDO = '#111113';
export const GRADE: Traco = { cor: 'rgb(255 255 255 / 0.1)' };
export const REFERENCIA: Traco = { cor: 'rgb(255 255 255 / 0.3)', tracejado: [4, 4] };

let rascunho: OffscreenCanvasRenderingContext2D | null = null;

/** Gives the canvas the size of its box at the screen's density, and fills it with the background. */
export function prepararTela(
  tela: HTMLCanvasElement,
  larguraMinima: number,
  alturaMinima: number,
): Superficie | null {
  const tinta = tela.getContext('2d');
  if (!tinta) return null;
  const L = Math.max(larguraMinima, tela.clientWidth);
  const A = Math.max(alturaMinima, tela.clientHeight);
  const [width, height] = [Math.round(L * devicePixelRatio), Math.round(A * devicePixelRatio)];
  if (tela.width !== width || tela.height !== height) Object.assign(tela, { width, height });
  tinta.setTransform(width / L, 0, 0, height / A, 0, 0);
  tinta.fillStyle = FUNDO;
  tinta.fillRect(0, 0, L, A);
  return { tinta, L, A };
}

/** Lines at the quarters. */
export function grade({ tinta, L, A }: Superficie): void {
  for (const parte of [0.25, 0.5, 0.75]) {
    const [x, y] = [Math.floor(parte * L) + 0.5, Math.floor(parte * A) + 0.5];
    linha(tinta, GRADE, [x, 0], [x, A]);
    linha(tinta, GRADE, [0, y], [L, y]);
  }
}

export function linha(tinta: Tinta, traco: Traco, ...lugares: Lugar[]): void {
  tinta.beginPath();
  for (const [x, y] of lugares) tinta.lineTo(x, y);
  contornar(tinta, traco);
}

export function circulo(tinta: Tinta, traco: Traco, [x, y]: Lugar, raio: number, recheio?: string): void {
  tinta.beginPath();
  tinta.arc(x, y, raio, 0, 2 * Math.PI);
  if (recheio) {
    tinta.fillStyle = recheio;
    tinta.fill();
  }
  contornar(tinta, traco);
}

/** One channel of a histogram as a filled shape; a level of height 1 rises by `teto`. */
export function relevo(
  { tinta, L, A }: Superficie,
  alturas: readonly number[],
  teto: number,
  cor: string,
): void {
  tinta.beginPath();
  tinta.moveTo(0, A);
  for (const [nivel, altura] of alturas.entries()) tinta.lineTo((nivel / 255) * L, A - altura * teto);
  tinta.lineTo(L, A);
  tinta.fillStyle = cor;
  tinta.fill();
}

/** Stretches pixels over the surface, by way of a second canvas: `putImageData` neither scales nor blends. */
export function estampar({ tinta, L, A }: Superficie, { dados, l, a }: Pixels): void {
  rascunho ??= new OffscreenCanvas(l, a).getContext('2d');
  if (!rascunho) return;
  Object.assign(rascunho.canvas, { width: l, height: a });
  rascunho.putImageData(new ImageData(dados, l, a), 0, 0);
  tinta.drawImage(rascunho.canvas, 0, 0, L, A);
}

/** What `desenhar` draws adds its light to what is there. */
export function somando(tinta: Tinta, desenhar: () => void): void {
  tinta.globalCompositeOperation = 'lighter';
  desenhar();
  tinta.globalCompositeOperation = 'source-over';
}

function contornar(tinta: Tinta, { cor, largura = 1, tracejado = [] }: Traco): void {
  tinta.strokeStyle = cor;
  tinta.lineWidth = largura;
  tinta.setLineDash(tracejado);
  tinta.stroke();
}
