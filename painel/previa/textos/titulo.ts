// A card drawn as one text: a title, or a caption whose words don't light up.

import { disporTitulo, opacidadeEm, type Retangulo } from '../../../comum/legendas.ts';
import { type Cena, caixaDoBloco, escrever, larguraDoContorno, medidorDe } from './pincel.ts';

/** A rising text starts so many pixels below its place, and is there after so many seconds. */
const SUBIDA = 40;
const SOBE_EM = 0.35;

export function pintarTitulo(cena: Cena): Retangulo {
  const { ctx, cartela, t, L, A } = cena;
  const { estilo, cor } = cartela;
  const disposto = disporTitulo(cartela, { L, A }, medidorDe(cena));
  const { cx, cy, textos: linhas } = disposto;
  const { tamanho, alturaLinha } = disposto.medidas;

  // The typed entrance of `maquina` shows in the export only.
  const dy = cartela.animacao === 'subir' ? SUBIDA * Math.max(0, 1 - (t - cartela.inicio) / SOBE_EM) : 0;
  ctx.globalAlpha *= opacidadeEm(cena, t);
  ctx.translate(cx, cy - alturaLinha / 2 + dy);
  if (estilo === 'caixa') {
    // One path for all lines: boxes filled one by one would show a seam where they meet.
    ctx.beginPath();
    for (const [i, linha] of linhas.entries()) {
      const { width: escrita } = ctx.measureText(linha);
      const largura = escrita && escrita + 0.6 * tamanho;
      ctx.rect(-largura / 2, i * alturaLinha, largura, alturaLinha);
    }
    ctx.fillStyle = 'rgb(0 0 0 / 0.68)';
    ctx.fill();
  }
  const base = baseDaLinha(ctx, alturaLinha);
  const contorno = estilo === 'caixa' || estilo === 'sombra' ? 0 : larguraDoContorno(tamanho);
  const desvio = Math.max(2, 0.06 * tamanho);
  for (const [i, linha] of linhas.entries()) {
    const y = base + i * alturaLinha;
    if (estilo === 'sombra') escrever(ctx, linha, { x: desvio, y: y + desvio, cor: 'rgb(0 0 0 / 0.75)' });
    escrever(ctx, linha, { y, cor, contorno });
  }
  return caixaDoBloco(disposto, tamanho);
}

/** Below the top of its line, as in the export: a font taller than the line hangs out equally on both sides. */
function baseDaLinha(ctx: CanvasRenderingContext2D, alturaLinha: number): number {
  const { fontBoundingBoxAscent: acima, fontBoundingBoxDescent: abaixo } = ctx.measureText('H');
  return acima + Math.min(0, (alturaLinha - acima - abaixo) / 2);
}
