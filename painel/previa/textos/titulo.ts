// A card drawn as one text: a title, or a caption whose words don't light up.

import { colocarTitulo, duracaoDaSaida, medidasDoTitulo, quebrar } from '../../../comum/legendas.ts';
import { limitar } from '../../../comum/numeros.ts';
import { palavrasDe } from '../../../comum/palavras.ts';
import type { Cartela } from '../../../comum/projeto.ts';
import {
  type Cena,
  caixaDoBloco,
  escrever,
  larguraDoContorno,
  type Retangulo,
  reducaoDe,
  usarTamanho,
} from './pincel.ts';

/** Seconds. */
const ENTRADA = 0.35;
/** Pixels below its place at which a rising text starts. */
const SUBIDA = 40;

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

  const { opacidade, dy } = entradaESaida(cartela, t);
  ctx.globalAlpha *= opacidade;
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

/** The typed entrance of `maquina` shows in the export only. */
function entradaESaida(cartela: Cartela, t: number): { opacidade: number; dy: number } {
  const { inicio, fim, animacao } = cartela;
  const avanco = (segundos: number, dura: number): number => (dura > 0 ? limitar(segundos / dura, 0, 1) : 1);
  const entrou = animacao === 'surgir' ? avanco(t - inicio, Math.min(ENTRADA, (fim - inicio) / 3)) : 1;
  const saida = duracaoDaSaida(cartela);
  const saiu = avanco(t - (fim - saida), saida);
  return {
    opacidade: entrou * (1 - saiu),
    dy: animacao === 'subir' ? SUBIDA * (1 - avanco(t - inicio, ENTRADA)) : 0,
  };
}

/** Below the top of its line, as in the export: a font taller than the line hangs out equally on both sides. */
function baseDaLinha(ctx: CanvasRenderingContext2D, alturaLinha: number): number {
  const { fontBoundingBoxAscent: acima, fontBoundingBoxDescent: abaixo } = ctx.measureText('H');
  return acima + Math.min(0, (alturaLinha - acima - abaixo) / 2);
}
