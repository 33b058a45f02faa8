// A card drawn as one text: a title, or a caption whose words don't light up.

import { colocarTitulo, medidasDoTitulo, opacidadeEm, quebrar } from '../../../comum/legendas.ts';
import { palavrasDe } from '../../../comum/palavras.ts';
import {
  type Cena,
  caixaDoBloco,
  escrever,
  larguraDoContorno,
  type Retangulo,
  reducaoDe,
  usarTamanho,
} from './pincel.ts';

/** A rising text starts so many pixels below its place, and is there after so many seconds. */
const SUBIDA = 40;
const SOBE_EM = 0.35;

export function pintarTitulo(cena: Cena): Retangulo {
  const { ctx, cartela, t, L, A } = cena;
  const { estilo, cor } = cartela;
  const palavras = palavrasDe(cartela.texto);
  const escritas = palavras.map((palavra) => palavra.trimEnd());
  const usuais = medidasDoTitulo(L, cartela.tamanho, estilo);
  const reducao = reducaoDe(cena, escritas, usuais.tamanho, usuais.larguraMaxima);
  const { tamanho, alturaLinha, respiro, larguraMaxima } = medidasDoTitulo(
    L,
    cartela.tamanho,
    estilo,
    reducao,
  );
  usarTamanho(cena, tamanho);
  const medir = (texto: string): number => ctx.measureText(texto).width;
  const daPalavra = escritas.map(medir);
  const linhas = quebrar(palavras, daPalavra, medir(' '), larguraMaxima);
  const larguras = linhas.map(medir);
  const largura = Math.max(0, ...larguras);
  const quantas = linhas.length || 1;
  const canto = colocarTitulo(
    { largura, altura: quantas * alturaLinha + 2 * respiro },
    L,
    A,
    cartela.posicao,
  );
  const cx = L / 2 + cartela.deslocaX * L;
  const topo = canto.y + respiro + cartela.deslocaY * A;

  // The typed entrance of `maquina` shows in the export only.
  const dy = cartela.animacao === 'subir' ? SUBIDA * Math.max(0, 1 - (t - cartela.inicio) / SOBE_EM) : 0;
  ctx.globalAlpha *= opacidadeEm(cena, t);
  ctx.translate(cx, topo + dy);
  if (estilo === 'caixa') {
    // One path for all lines: boxes filled one by one would show a seam where they meet.
    ctx.beginPath();
    for (const [i, daLinha] of larguras.entries())
      ctx.rect(-daLinha / 2 - 0.3 * tamanho, i * alturaLinha, daLinha + 0.6 * tamanho, alturaLinha);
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
  return caixaDoBloco(
    { cx, cy: topo + alturaLinha / 2, largura, linhas: quantas, passo: alturaLinha },
    tamanho,
  );
}

/** Below the top of its line, as in the export: a font taller than the line hangs out equally on both sides. */
function baseDaLinha(ctx: CanvasRenderingContext2D, alturaLinha: number): number {
  const { fontBoundingBoxAscent: acima, fontBoundingBoxDescent: abaixo } = ctx.measureText('H');
  return acima + Math.min(0, (alturaLinha - acima - abaixo) / 2);
}
