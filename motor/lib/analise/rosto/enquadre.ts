// Reduces the path of a face to the few centres that a crop moves through, so that the crop's expression
// stays short.

import type { EnquadreDeRosto } from '../../../../comum/api.ts';
import { arredondar, limitar, mediana } from '../../../../comum/numeros.ts';
import type { ChaveDeRosto } from '../../../../comum/projeto.ts';
import type { MedidaDeRosto } from './medir.ts';
import { INSTANTE, trajetoria } from './trajetoria.ts';

type Saida = { L: number; A: number };

type OpcoesDeEnquadre = {
  /** Where the face stands in the window, from its top: a little above the middle. */
  alvoY?: number;
  /** How far the keys may stray from the path. */
  tolerancia?: number;
  /** A window that moves less than this in the whole file stands still. */
  zonaMorta?: number;
};

/** The keys for an output of this size, with what they were made from; null for a file without a face. */
export function enquadrar(medida: MedidaDeRosto, saida: Saida): EnquadreDeRosto | null {
  const { cobertura, amostras, duracao } = medida;
  if (!cobertura) return null;
  const chaves = chavesDeEnquadre(trajetoria(medida), medida, saida);
  return { chaves, cobertura, mediana: medida.mediana, amostras: amostras.length, duracao };
}

export function chavesDeEnquadre(
  caminho: readonly ChaveDeRosto[],
  { largura, altura }: { largura: number; altura: number },
  { L, A }: Saida,
  { alvoY = 0.42, tolerancia = 0.012, zonaMorta = 0.03 }: OpcoesDeEnquadre = {},
): ChaveDeRosto[] {
  if (!caminho.length) return [];
  const maisLarga = largura / altura / (L / A);
  const janela = { w: Math.min(1, 1 / maisLarga), h: Math.min(1, maisLarga) };
  const dentro = (centro: number, lado: number): number => limitar(centro, lado / 2, 1 - lado / 2);
  const centros = caminho.map(({ t, x, y }) => ({
    t,
    x: dentro(x, janela.w),
    y: dentro(y + (0.5 - alvoY) * janela.h, janela.h),
  }));
  const [xs, ys] = [centros.map(({ x }) => x), centros.map(({ y }) => y)];
  const parada = amplitude(xs) < zonaMorta && amplitude(ys) < zonaMorta;
  const chaves = parada ? [{ t: 0, x: mediana(xs), y: mediana(ys) }] : simplificar(centros, tolerancia);
  return chaves.map(({ t, x, y }) => ({ t: arredondar(t, 3), x: arredondar(x, 4), y: arredondar(y, 4) }));
}

/** No `Math.max(...valores)`: a recording of hours has more samples than a call takes arguments. */
function amplitude(valores: readonly number[]): number {
  return valores.reduce((a, b) => Math.max(a, b)) - valores.reduce((a, b) => Math.min(a, b));
}

/** The Douglas-Peucker algorithm, with each point held against where the line is at that point's time. */
function simplificar(pontos: readonly ChaveDeRosto[], tolerancia: number): ChaveDeRosto[] {
  const mantidos = new Set([0, pontos.length - 1]);
  const vaos: [number, number][] = [[0, pontos.length - 1]];
  for (let vao = vaos.pop(); vao; vao = vaos.pop()) {
    const [de, ate] = vao;
    let pior = { i: -1, desvio: tolerancia };
    for (let i = de + 1; i < ate; i++) {
      const desvio = desvioDaReta(pontos[i]!, pontos[de]!, pontos[ate]!);
      if (desvio > pior.desvio) pior = { i, desvio };
    }
    if (pior.i < 0) continue;
    mantidos.add(pior.i);
    vaos.push([de, pior.i], [pior.i, ate]);
  }
  return pontos.filter((_, i) => mantidos.has(i));
}

function desvioDaReta({ t, x, y }: ChaveDeRosto, a: ChaveDeRosto, b: ChaveDeRosto): number {
  const fracao = (t - a.t) / (b.t - a.t || INSTANTE);
  return Math.hypot(a.x + (b.x - a.x) * fracao - x, a.y + (b.y - a.y) * fracao - y);
}
