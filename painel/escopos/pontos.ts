// What a press, a drag and a double click do to the points of a curve. Two points at one x would break the
// spline, and an end that left its edge would turn black to grey for no visible reason.

import { type Ponto, paraOFfmpeg, pontosDaCurva } from '../../comum/curvas.ts';
import { limitar } from '../../comum/numeros.ts';
import type { Caixa } from '../kit/medidas.ts';

/** In screen pixels. */
const ALCANCE = 11;
/** The least distance in x from the other points. */
const FOLGA = { aoCriar: 0.02, aoMover: 0.015 };

/** The points of a curve, and the index of the one being dragged. */
export type Pega = { pontos: Ponto[]; indice: number };

/** Fewer than two points stand for the identity. */
export function pontosEditaveis(texto: unknown): Ponto[] {
  const pontos = paraOFfmpeg(pontosDaCurva(texto));
  return pontos.length >= 2 ? pontos : [0, 1].map((nivel) => ({ x: nivel, y: nivel }));
}

/** The point under the press, or a new one there. Null where there is no room for one. */
export function pegar(pontos: Ponto[], onde: Ponto, caixa: Caixa): Pega | null {
  const indice = indiceEm(pontos, onde, caixa);
  if (indice >= 0) return { pontos, indice };
  if (pontos.some(({ x }) => Math.abs(x - onde.x) < FOLGA.aoCriar)) return null;
  const comNovo = [...pontos, onde].sort((a, b) => a.x - b.x);
  return { pontos: comNovo, indice: comNovo.indexOf(onde) };
}

export function mover({ pontos, indice }: Pega, para: Ponto): Ponto[] {
  const [antes, depois] = [pontos[indice - 1], pontos[indice + 1]];
  const temEspaco = antes && depois && depois.x - antes.x >= 2 * FOLGA.aoMover;
  const x = temEspaco
    ? limitar(para.x, antes.x + FOLGA.aoMover, depois.x - FOLGA.aoMover)
    : pontos[indice]!.x;
  return pontos.with(indice, { x, y: para.y });
}

/** Null unless an inner point lies there. */
export function remover(pontos: Ponto[], onde: Ponto, caixa: Caixa): Ponto[] | null {
  const indice = indiceEm(pontos, onde, caixa);
  return indice > 0 && indice < pontos.length - 1 ? pontos.toSpliced(indice, 1) : null;
}

function indiceEm(pontos: readonly Ponto[], onde: Ponto, { largura, altura }: Caixa): number {
  return pontos.findIndex(({ x, y }) => Math.hypot((x - onde.x) * largura, (y - onde.y) * altura) <= ALCANCE);
}
