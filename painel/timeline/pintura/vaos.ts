// The hatching of silence: the stretches that cutting the pauses takes away.

import { acentoA, brancoA, pretoA } from '../cores.ts';
import { TL } from '../estado.ts';
import { inicioVisual } from '../fechamento.ts';
import { type Caixa, caixaDoClipe, linhaDaTrilha } from '../geometria.ts';
import { TELA } from '../medidas.ts';
import { dentroDe, foraDaTela, type Pincel, preencher } from './pincel.ts';

const PASSO = 6;

export function hachurar(p: Pincel, caixa: Caixa, aceso: boolean): void {
  const { x, y, w, h } = caixa;
  if (w < 1 || h < 1 || foraDaTela(caixa)) return;
  dentroDe(p, caixa, 0, () => {
    preencher(p, caixa, aceso ? acentoA(0.16) : pretoA(0.42));
    // Skips the lines left of the canvas, in whole steps so that the pattern keeps its place on
    // the box as it scrolls: x = −100 skips 16 steps, 96 pixels.
    const antesDaTela = Math.floor(Math.max(0, -x) / PASSO) * PASSO;
    const fim = Math.min(x + w, TELA.largura);
    p.beginPath();
    // Each line leans right by the box's height, so the first starts that far before the left edge
    // to cover the upper corner. The clip cuts off what sticks out.
    for (let pe = x - h + antesDaTela; pe < fim; pe += PASSO) {
      p.moveTo(pe, y + h);
      p.lineTo(pe + h, y);
    }
    p.strokeStyle = aceso ? acentoA(0.95) : brancoA(0.3);
    p.lineWidth = 1;
    p.stroke();
  });
}

/** What is still open between the pieces of a cut as they slide together. */
export function pintarVaosFechando(p: Pincel): void {
  const { fechamento } = TL;
  const linha = fechamento && linhaDaTrilha(fechamento.trilha);
  if (!linha) return;
  const naTrilha = new Set(linha.trilha.clipes);
  // A piece that has left the track becomes false but keeps its place, so the pieces on either
  // side of it don't pass for neighbours.
  const caixas = fechamento.novos.map(
    (clipe) => naTrilha.has(clipe) && caixaDoClipe(linha, clipe, inicioVisual(clipe)),
  );
  caixas.forEach((caixa, i) => {
    const seguinte = caixas[i + 1];
    if (!caixa || !seguinte) return;
    const x = caixa.x + caixa.w;
    // Neighbours that touch or overlap give a width below 1, which `hachurar` turns away.
    hachurar(p, { ...caixa, x, w: seguinte.x - x }, false);
  });
}
