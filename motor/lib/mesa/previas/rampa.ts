// Speed ramps as a curve with a ball that runs along it at the ramp's own speed: what a ramp does can't
// be seen on a picture that stands still. Drawn in memory, since FFmpeg draws no curves.

import { limitar } from '../../../../comum/numeros.ts';
import { type Ponto, tempoDeFonte, tempoDeSaida, trechos } from '../../../../comum/velocidade.ts';
import { MODELOS } from '../../clipe/rampas.ts';
import { linha } from '../../programas/grafo.ts';
import { type Construcao, pixels, QUADROS, type Tamanho } from './desenho.ts';
import { galeriaDe } from './galeria.ts';

export const GALERIA_DE_RAMPAS = galeriaDe('rampa', MODELOS, (_, { nos }, tamanho) => ({
  def: { nos },
  tamanho,
  construir: () => construirRampa(nos, tamanho),
}));

type Cor = readonly [r: number, g: number, b: number];
type Lugar = readonly [x: number, y: number];
type Reta = readonly [de: Lugar, ate: Lugar];

const FUNDO: Cor = [15, 15, 15];
const CINZA: Cor = [120, 120, 120];
const LIMA: Cor = [198, 255, 0];
const BRANCO: Cor = [255, 255, 255];

const MARGEM = 7;
/** Ends of the scale of speeds: 1× lies half-way up. */
const [MENOR, MAIOR] = [0.2, 5];

export function construirRampa(nos: readonly (readonly [number, number])[], tamanho: Tamanho): Construcao {
  const curva = nos.map(([t, v]): Ponto => ({ t, v }));
  const fundo = desenharCurva(curva, tamanho);
  const total = tempoDeSaida(curva, 1);
  const quadros = Array.from({ length: QUADROS }, (_, n) => {
    const u = tempoDeFonte(curva, ((n + 0.5) / QUADROS) * total);
    return comBola(fundo, lugarDe(u, velocidadeEm(curva, u), tamanho), tamanho);
  });
  return {
    entradas: pixels('rgb24', tamanho),
    partes: [linha(['0:v'], ['null'], ['fim'])],
    input: Buffer.concat(quadros),
  };
}

function desenharCurva(curva: readonly Ponto[], tamanho: Tamanho): Uint8Array {
  const [l, a] = tamanho;
  const imagem = new Uint8Array(l * a * 3).fill(FUNDO[0]);
  const [[esquerda, normal], [direita]] = [lugarDe(0, 1, tamanho), lugarDe(1, 1, tamanho)];
  const tracos: Reta[] = [];
  for (let x = esquerda; x < direita; x += 6)
    tracos.push([
      [x, normal],
      [Math.min(x + 3, direita), normal],
    ]);
  pintar(imagem, tamanho, CINZA, (x, y) => 0.7 * (1 - distancia([x, y], tracos)));
  pintar(imagem, tamanho, LIMA, (x, y) => {
    const u = (x - esquerda) / (direita - esquerda);
    const [, alto] = lugarDe(u, velocidadeEm(curva, u), tamanho);
    return u >= 0 && u <= 1 && y >= alto && y <= a - MARGEM ? 0.1 : 0;
  });
  // What is straight between two speeds bends on this scale.
  const passos = Array.from({ length: 8 }, (_, i) => i / 8);
  const retas = trechos(curva).flatMap(([de, ate]) =>
    passos.map((k): Reta => {
      const em = (parte: number): Lugar =>
        lugarDe(de.t + parte * (ate.t - de.t), de.v + parte * (ate.v - de.v), tamanho);
      return [em(k), em(k + 1 / 8)];
    }),
  );
  pintar(imagem, tamanho, LIMA, (x, y) => 1.6 - distancia([x, y], retas));
  return imagem;
}

/** White in a dark ring, which keeps it apart from the curve. */
function comBola(fundo: Uint8Array, [cx, cy]: Lugar, tamanho: Tamanho): Uint8Array {
  const imagem = fundo.slice();
  const [x, y] = [Math.floor(cx), Math.floor(cy)];
  const perto = { de: [x - 5, y - 5], ate: [x + 6, y + 6] } as const;
  pintar(imagem, tamanho, FUNDO, (px, py) => 4.6 - Math.hypot(px - cx, py - cy), perto);
  pintar(imagem, tamanho, BRANCO, (px, py) => 3.6 - Math.hypot(px - cx, py - cy), perto);
  return imagem;
}

/** Where a speed stands at a fraction of the clip, in pixels. */
function lugarDe(u: number, v: number, [l, a]: Tamanho): Lugar {
  const subida = Math.log(limitar(v, MENOR, MAIOR) / MENOR) / Math.log(MAIOR / MENOR);
  return [MARGEM + u * (l - 2 * MARGEM), a - MARGEM - subida * (a - 2 * MARGEM)];
}

function velocidadeEm(curva: readonly Ponto[], u: number): number {
  const todos = trechos(curva);
  const [a, b] = todos.find(([, fim]) => u <= fim.t) ?? todos.at(-1)!;
  return a.v + ((b.v - a.v) * (u - a.t)) / (b.t - a.t);
}

/** Covers each pixel as much as `forca` tells for its centre, from 0 to 1: so lines get soft edges. */
function pintar(
  imagem: Uint8Array,
  tamanho: Tamanho,
  cor: Cor,
  forca: (x: number, y: number) => number,
  { de, ate }: { de: Lugar; ate: Lugar } = { de: [0, 0], ate: tamanho },
): void {
  for (let y = de[1]; y < ate[1]; y++)
    for (let x = de[0]; x < ate[0]; x++) {
      const k = limitar(forca(x + 0.5, y + 0.5), 0, 1);
      if (k === 0) continue;
      const i = 3 * (y * tamanho[0] + x);
      for (const [canal, novo] of cor.entries()) imagem[i + canal] = imagem[i + canal]! * (1 - k) + novo * k;
    }
}

/** From a place to the nearest of the lines, which lead to the right. */
function distancia([x, y]: Lugar, retas: readonly Reta[]): number {
  let menor = Number.POSITIVE_INFINITY;
  for (const [[x0, y0], [x1, y1]] of retas) {
    // Most lines are too far away to touch the pixel.
    if (x < x0 - 3 || x > x1 + 3) continue;
    const [dx, dy] = [x1 - x0, y1 - y0];
    const k = limitar(((x - x0) * dx + (y - y0) * dy) / (dx * dx + dy * dy), 0, 1);
    menor = Math.min(menor, Math.hypot(x - x0 - k * dx, y - y0 - k * dy));
  }
  return menor;
}
