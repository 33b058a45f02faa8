// A colour record's curves as tables of 256 levels. The render hands the same strings to FFmpeg's
// `curves` filter, so the tables are made the way that filter makes its own.

import { escreverCurva, identidade, nivel, type Ponto, paraOFfmpeg, pontosDaCurva } from '../comum/curvas.ts';
import { limitar } from '../comum/numeros.ts';

/** The curve in each byte of a texel: red, green, blue, alpha. */
export const CURVAS_NO_TEXEL = ['curvaR', 'curvaG', 'curvaB', 'curvaM'] as const;

export type Curvas = Partial<Record<(typeof CURVAS_NO_TEXEL)[number], string>>;

export const NIVEIS = 256;

export const QCURVA = {
  ler: pontosDaCurva,
  escrever: escreverCurva,
  reta: identidade,
  spline,
  tabela,
  textura,
};

/** The four tables, level by level. Null without a curve: looking up the identity would only cost time. */
export function textura(cor: Curvas | null | undefined): Uint8Array | null {
  return cor && CURVAS_NO_TEXEL.some((campo) => cor[campo]) ? intercalar(cor) : null;
}

export function intercalar(cor: Curvas): Uint8Array {
  const tabelas = CURVAS_NO_TEXEL.map((campo) => tabela(cor[campo]));
  return Uint8Array.from({ length: NIVEIS * 4 }, (_, i) => tabelas[i % 4]![i >> 2]!);
}

/**
 * The output level of each input level. FFmpeg starts every segment at the whole level below its point
 * and cuts the fractions off; sampling the true spline would be many levels away on a steep curve.
 */
function tabela(texto?: string | null): Uint8Array {
  const pontos = paraOFfmpeg(pontosDaCurva(texto));
  const [primeiro] = pontos;
  if (!primeiro) return Uint8Array.from({ length: NIVEIS }, (_, i) => i);
  const cubicas = cubicasEntre(pontos);
  return Uint8Array.from({ length: NIVEIS }, (_, i) => {
    const k = pontos.findLastIndex((ponto) => nivel(ponto) <= i);
    const ponto = pontos[k] ?? primeiro;
    const y = cubicas[k]?.((i - nivel(ponto)) / 255) ?? ponto.y;
    return limitar(Math.trunc(y * 255), 0, 255);
  });
}

/** The natural cubic spline through points whose x rises strictly; flat beyond the first and the last. */
export function spline(pontos: readonly Ponto[]): (x: number) => number {
  const cubicas = cubicasEntre(pontos);
  return (x) => {
    const k = pontos.findLastIndex((ponto) => ponto.x <= x);
    const ponto = pontos[k] ?? pontos[0];
    return ponto ? (cubicas[k]?.(x - ponto.x) ?? ponto.y) : x;
  };
}

/** From each point to the next: the height at a distance from that point. */
function cubicasEntre(pontos: readonly Ponto[]): ((distancia: number) => number)[] {
  const trechos = pontos.slice(1).map((fim, k) => {
    const { x, y } = pontos[k]!;
    return { y, h: fim.x - x, inclinacao: (fim.y - y) / (fim.x - x) };
  });
  const segundas = segundasDerivadas(trechos);
  return trechos.map(({ y, h, inclinacao }, k) => {
    const [de, ate] = [segundas[k]!, segundas[k + 1]!];
    const b = inclinacao - (h * de) / 2 - (h * (ate - de)) / 6;
    return (d) => y + b * d + (de / 2) * d * d + ((ate - de) / (6 * h)) * d * d * d;
  });
}

/** At every point, 0 at both ends: the tridiagonal system, swept forward and then back. */
function segundasDerivadas(trechos: readonly { h: number; inclinacao: number }[]): number[] {
  const acima = [0];
  const segundas = [0];
  for (let k = 1; k < trechos.length; k++) {
    const [antes, depois] = [trechos[k - 1]!, trechos[k]!];
    const pivo = 2 * (antes.h + depois.h) - antes.h * acima[k - 1]!;
    acima.push(depois.h / pivo);
    segundas.push((6 * (depois.inclinacao - antes.inclinacao) - antes.h * segundas[k - 1]!) / pivo);
  }
  segundas.push(0);
  for (let k = trechos.length - 1; k > 0; k--) segundas[k]! -= acima[k]! * segundas[k + 1]!;
  return segundas;
}
