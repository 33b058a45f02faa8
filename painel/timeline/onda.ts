// A file's waveform as numbers: read from the engine's bytes, and asked for the loudest of any stretch.

import { type Colunas, lerColunas } from '../../comum/onda.ts';

/** Three bytes a bucket: highest peak, lowest peak, RMS, each from 0 to 255. */
export type Onda = {
  n: number;
  /** Seconds of the file that the buckets share evenly. */
  duracao: number;
  /** One for the whole file, so that a waveform keeps its height while the view scrolls. */
  ganho: number;
  /** The buckets, then the largest of every two of them, and so on down to one. */
  niveis: Uint8Array[];
  timbre: Colunas['timbre'];
};

/** Keeps the hiss of a nearly silent file from filling the band. */
const MAIOR_GANHO = 24;

/** Null for anything but a whole envelope: an error text must never be drawn as sound. */
export function lerOnda(bytes: ArrayBuffer): Onda | null {
  const colunas = lerColunas(bytes);
  if (!colunas) return null;
  let nivel = colunas.niveis;
  const niveis = [nivel];
  while (nivel.length > 3) {
    nivel = juntarPares(nivel);
    niveis.push(nivel);
  }
  const pico = Math.max(nivel[0] ?? 0, nivel[1] ?? 0) || 255;
  const ganho = Math.min(MAIOR_GANHO, (0.92 * 255) / pico);
  const { duracao, timbre } = colunas;
  return { n: colunas.niveis.length / 3, duracao, ganho, niveis, timbre };
}

/** As the engine wrote it. */
export function colunasDe({ duracao, niveis, timbre }: Onda): Colunas {
  return { duracao, niveis: niveis[0]!, timbre };
}

/**
 * Writes at `destino[onde]` the three largest bytes of the buckets from `de` up to, not including, `ate`.
 * The largest and not the mean, so that a click survives zooming out; an hour costs little more than a second.
 */
export function maioresEntre(onda: Onda, de: number, ate: number, destino: Uint8Array, onde: number): void {
  destino[onde] = destino[onde + 1] = destino[onde + 2] = 0;
  for (let a = de, b = Math.min(ate, onda.n), i = 0; a < b; a >>= 1, b >>= 1, i++) {
    if (a & 1) guardarMaiores(onda.niveis[i]!, 3 * a++, destino, onde);
    if (b & 1) guardarMaiores(onda.niveis[i]!, 3 * --b, destino, onde);
  }
}

function juntarPares(nivel: Uint8Array): Uint8Array {
  const baldes = nivel.length / 3;
  const pares = new Uint8Array(3 * Math.ceil(baldes / 2));
  for (let i = 0; i < baldes; i++) guardarMaiores(nivel, 3 * i, pares, 3 * (i >> 1));
  return pares;
}

function guardarMaiores(origem: Uint8Array, de: number, destino: Uint8Array, onde: number): void {
  for (let k = 0; k < 3; k++) if (origem[de + k]! > destino[onde + k]!) destino[onde + k] = origem[de + k]!;
}
