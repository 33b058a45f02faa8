/*
 * Feeds `timbreDe` five seconds each of computed sounds through a reader over an array, and
 * expects the right kind for each. The sounds sit near the borders between kinds: chords with and
 * without noise, single notes, glides, rhythm without pitch.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Timbre } from '../../../comum/onda.ts';
import { timbreDe } from './timbre.ts';

const TAXA = 48_000;
const onda = (hertz: number, t: number) => Math.sin(2 * Math.PI * hertz * t);

/** The same noise in each run. */
function chiado(): () => number {
  // Must not be zero, which multiplication would never leave.
  let semente = 1;
  return () => {
    semente = (semente * 48_271) % 2_147_483_647;
    return semente / 1_073_741_824 - 1;
  };
}

/** A pitch that swings between 90 and 150 Hz, with its overtones. */
function deslizar(t: number): number {
  // The phase is the integral of the pitch, 120 + 30 * sin(2π * 0.8 * t); multiplying the changing
  // pitch by `t` would swing ever wider.
  const voltas = 120 * t - (30 / (2 * Math.PI * 0.8)) * Math.cos(2 * Math.PI * 0.8 * t);
  return [1, 2, 3, 4, 5, 6, 7, 8].reduce((soma, n) => soma + Math.sin(2 * Math.PI * n * voltas) / n, 0);
}

/**
 * Shared, so each noisy sound continues the sequence where the one before stopped.
 */
const ruido = chiado();
const SONS: [string, Timbre, (t: number) => number][] = [
  ['a chord', 'música', (t) => 0.1 * (onda(220, t) + onda(277.2, t) + onda(329.6, t))],
  ['a chord under noise', 'música', (t) => 0.1 * (onda(220, t) + onda(277.2, t) + onda(329.6, t) + ruido())],
  ['a single note at a time', 'melodia', (t) => 0.1 * onda(t % 4 < 2 ? 330 : 440, t)],
  ['a gliding pitch', 'voz', (t) => 0.1 * deslizar(t)],
  ['a soft one after a long silence', 'voz', (t) => (t > 3 ? 0.005 * deslizar(t) : 0)],
  ['noise', 'ruído', () => 0.2 * ruido()],
  ['beats of noise', 'ruído', (t) => 0.5 * ruido() * Math.exp(-20 * (t % 0.5))],
  ['silence', 'ruído', () => 0],
];

test('held notes are music or a melody, a gliding pitch is a voice, and the rest is noise', async () => {
  for (const [nome, esperado, som] of SONS) {
    // 240,000 samples are read as three stretches, from 0, 72,000 and 144,000. The soft voice
    // starts at three seconds, so it fills just the last one.
    const amostras = Int16Array.from({ length: 5 * TAXA }, (_, i) => Math.round(32_767 * som(i / TAXA)));
    const ler = async (destino: Int16Array, de: number) =>
      destino.set(amostras.subarray(de, de + destino.length));
    assert.equal(await timbreDe(amostras.length, ler), esperado, nome);
  }
});
