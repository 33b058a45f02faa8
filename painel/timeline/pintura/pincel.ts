// The strokes that several painters share.

import type { Clipe } from '../../../comum/projeto.ts';
import { brancoA, CORES } from '../cores.ts';
import type { Caixa } from '../geometria.ts';
import { TELA } from '../medidas.ts';

export type Pincel = CanvasRenderingContext2D;

/** A clip, and the box on whole pixels in which something of it is to be painted. */
export type NaTela = { clipe: Clipe; caixa: Caixa };

export const foraDaTela = ({ x, w }: Caixa): boolean => x + w < 0 || x > TELA.largura;

export const dentroDaTela = (x: number): boolean => x >= 0 && x <= TELA.largura;

/** Each edge is rounded by itself, so that neighbours meet with neither seam nor overlap. */
export function emPixels({ x, y, w, h }: Caixa): Caixa {
  const esquerda = Math.round(x);
  return { x: esquerda, y: Math.round(y), w: Math.max(1, Math.round(x + w) - esquerda), h };
}

/** Nothing that `pintar` draws leaves the box, and nothing that it sets outlives it. */
export function dentroDe(p: Pincel, { x, y, w, h }: Caixa, raio: number, pintar: () => void): void {
  p.save();
  p.beginPath();
  if (raio) p.roundRect(x, y, w, h, raio);
  else p.rect(x, y, w, h);
  p.clip();
  pintar();
  p.restore();
}

export function preencher(p: Pincel, { x, y, w, h }: Caixa, cor: string): void {
  p.fillStyle = cor;
  p.fillRect(x, y, w, h);
}

/** Boxes of one row. Those that touch are filled as one: a canvas charges by the call. */
export function preencherTodas(p: Pincel, itens: readonly { caixa: Caixa }[], cor: string): void {
  p.fillStyle = cor;
  const corridas: Caixa[] = [];
  for (const { caixa } of itens) {
    const corrida = corridas.at(-1);
    if (corrida && caixa.x >= corrida.x && caixa.x <= corrida.x + corrida.w)
      corrida.w = Math.max(corrida.w, caixa.x + caixa.w - corrida.x);
    else corridas.push({ ...caixa });
  }
  for (const { x, y, w, h } of corridas) p.fillRect(x, y, w, h);
}

/** A narrower box has room for neither an outline nor a picture: a talk of a thousand pieces would be a black bar. */
export const mostraSoCor = ({ w }: Caixa): boolean => w < 5;

/** A frame that lies just inside the box. */
export function emoldurar(p: Pincel, { x, y, w, h }: Caixa, cor: string, espessura: number): void {
  p.strokeStyle = cor;
  p.lineWidth = espessura;
  p.strokeRect(x + espessura / 2, y + espessura / 2, Math.max(0, w - espessura), h - espessura);
}

/** The outlines of clips or cards. */
export function contornar(p: Pincel, itens: readonly { caixa: Caixa; selecionado: boolean }[]): void {
  p.strokeStyle = CORES.linha;
  p.lineWidth = 1;
  for (const { caixa, selecionado } of itens)
    if (!selecionado && !mostraSoCor(caixa))
      p.strokeRect(caixa.x + 0.5, caixa.y + 0.5, caixa.w - 1, caixa.h - 1);
  for (const { caixa, selecionado } of itens) if (selecionado) realcar(p, caixa);
}

/** Starts a closed path through the points. */
export function poligono(p: Pincel, ...pontos: [x: number, y: number][]): void {
  p.beginPath();
  for (const [x, y] of pontos) p.lineTo(x, y);
  p.closePath();
}

export type Letra = { fonte: string; cor: string; lado?: CanvasTextAlign };

export function usarLetra(p: Pincel, { fonte, cor, lado = 'left' }: Letra): void {
  p.font = fonte;
  p.fillStyle = cor;
  p.textAlign = lado;
}

function realcar(p: Pincel, caixa: Caixa): void {
  const { x, y, w, h } = caixa;
  emoldurar(p, caixa, CORES.selecao, 2);
  // The accent alone is too dark to be seen on every picture.
  if (w > 6) emoldurar(p, { x: x + 2, y: y + 2, w: w - 4, h: h - 4 }, brancoA(0.7), 1);
}
