// Draws a cover on a canvas. The preview and every saved file are drawn here, so that what is seen is saved.

import { palavrasDe } from '../../comum/palavras.ts';
import { familiaDaFonte } from '../previa.ts';
import { type Composicao, comporTexto, enquadrar, type Linha, rostoNaCapa, type Tamanho } from './compor.ts';
import type { MedidasDaCapa } from './conferir.ts';
import type { EstadoDaCapa } from './estado.ts';
import { ajustarPixels } from './pixels.ts';

const FAMILIAS = '"Arial Black", Impact, "Helvetica Neue", Arial, sans-serif';

/** A line that begins in a script written from the right: the first letter decides, as for `dir="auto"`. */
const DA_DIREITA = /^\P{L}*[\p{Script=Arabic}\p{Script=Hebrew}]/u;

/** Returns what the cover check wants to know. */
export function desenhar(cv: HTMLCanvasElement, E: EstadoDaCapa, fmt: Tamanho): MedidasDaCapa {
  const { largura: W, altura: H } = fmt;
  const ctx = prepararTela(cv, fmt);
  ctx.drawImage(camadaDaImagem(E, fmt), 0, 0);

  const fonteEm = fontesDe(E);
  const composicao = comporTexto(E, fmt, (texto, px) => {
    ctx.font = fonteEm(px);
    return ctx.measureText(texto).width;
  });
  if (composicao) pintarTexto(ctx, E, composicao, fonteEm);

  return {
    W,
    H,
    formato: E.formato,
    estilo: E.estilo,
    corTexto: E.cor,
    palavras: palavrasDe(E.titulo).length,
    rosto: rostoNaCapa(E, fmt),
    quadro: E.quadroMedida,
    caixa: composicao?.caixa ?? null,
    corpo: composicao?.corpo ?? 0,
  };
}

/** Kept with the state, because adjusting two million pixels costs more than all else together. */
function camadaDaImagem(E: EstadoDaCapa, fmt: Tamanho): HTMLCanvasElement {
  const { largura: W, altura: H } = fmt;
  const { img, imgId, zoom, dx, dy, brilho, contraste, saturacao, vinheta } = E;
  const chave = [imgId, W, H, zoom, dx, dy, brilho, contraste, saturacao, vinheta].join('|');
  if (E._base && E._baseChave === chave) return E._base;

  const camada = E._base ?? document.createElement('canvas');
  const ctx = prepararTela(camada, fmt);
  ctx.fillStyle = '#111';
  ctx.fillRect(0, 0, W, H);
  if (img?.naturalWidth) {
    const { x, y, w, h } = enquadrar(img, fmt, E);
    // A frame of a wide film is enlarged a good deal for an upright cover.
    ctx.imageSmoothingQuality = 'high';
    ctx.drawImage(img, x, y, w, h);
    if (brilho !== 1 || contraste !== 1 || saturacao !== 1) {
      const pixels = ctx.getImageData(0, 0, W, H);
      ajustarPixels(pixels, brilho, contraste, saturacao);
      ctx.putImageData(pixels, 0, 0);
    }
  }
  if (vinheta > 0) {
    const sombra = ctx.createRadialGradient(
      ...([W / 2, H / 2, 0.35 * Math.min(W, H)] as const),
      ...([W / 2, H / 2, 0.75 * Math.max(W, H)] as const),
    );
    sombra.addColorStop(0, 'rgb(0 0 0 / 0)');
    sombra.addColorStop(1, `rgb(0 0 0 / ${vinheta})`);
    ctx.fillStyle = sombra;
    ctx.fillRect(0, 0, W, H);
  }
  Object.assign(E, { _base: camada, _baseChave: chave });
  return camada;
}

/** A canvas that is resized loses its content; one of the right size keeps it, to be drawn over. */
function prepararTela(cv: HTMLCanvasElement, { largura, altura }: Tamanho): CanvasRenderingContext2D {
  if (cv.width !== largura) cv.width = largura;
  if (cv.height !== altura) cv.height = altura;
  const ctx = cv.getContext('2d', { willReadFrequently: true });
  if (!ctx) throw new Error('O navegador não deu uma tela 2D.');
  return ctx;
}

function fontesDe({ fonteId }: EstadoDaCapa): (px: number) => string {
  const propria = familiaDaFonte(fonteId);
  const familias = propria ? `${propria}, ${FAMILIAS}` : FAMILIAS;
  return (px) => `900 ${px}px ${familias}`;
}

function pintarTexto(
  ctx: CanvasRenderingContext2D,
  { estilo, cor }: EstadoDaCapa,
  { barras, linhas }: Composicao,
  fonteEm: (px: number) => string,
): void {
  const { width: W } = ctx.canvas;
  ctx.save();
  for (const barra of barras) {
    ctx.fillStyle = barra.cor;
    ctx.fillRect(0, barra.y, W, barra.h);
  }
  const prepararLinha = ({ texto, px }: Linha): void => {
    ctx.font = fonteEm(px);
    ctx.direction = DA_DIREITA.test(texto) ? 'rtl' : 'ltr';
  };
  ctx.textAlign = 'center';
  ctx.textBaseline = 'top';
  ctx.lineJoin = 'round';
  if (estilo !== 'bloco') {
    // All outlines first: one drawn later would bite into the letters of the line above.
    for (const linha of linhas) {
      const { texto, px, y } = linha;
      prepararLinha(linha);
      ctx.lineWidth = Math.max(3, Math.round(px * 0.16));
      ctx.strokeStyle = 'rgb(0 0 0 / 0.92)';
      ctx.shadowColor = 'rgb(0 0 0 / 0.55)';
      ctx.shadowOffsetY = Math.max(2, Math.round(px * 0.05));
      ctx.strokeText(texto, W / 2, y);
    }
    ctx.shadowColor = 'transparent';
  }
  ctx.fillStyle = estilo === 'bloco' ? '#000' : cor;
  for (const linha of linhas) {
    prepararLinha(linha);
    ctx.fillText(linha.texto, W / 2, linha.y);
  }
  ctx.restore();
}
