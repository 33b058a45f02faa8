/*
 * Feeds made-up readings of loudness and peak to the correction and compares the filter chain that
 * comes of it, so that gain, ceiling and their text are checked together, without any sound being
 * measured.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Correcao, comCorrecao, corrigir } from './nivelar.ts';

test('gain and limiter follow the last measurement, each by its own rule', () => {
  const inicio: Correcao = { ganho: 0, teto: null };
  // In the third row the peak is 0.4 dB over -1, so the ceiling becomes -1 - 0.4 - 0.25 = -1.65
  // dB, which is an amplitude of 0.8270.
  const casos: [antes: Correcao, I: number, TP: number, depois: string | null][] = [
    [inicio, -14.04, -1, null],
    [inicio, -13.7, -1.5, 'x,volume=-0.300dB'],
    [inicio, -14, -0.6, 'x,alimiter=limit=0.8270:level=disabled:attack=5:release=60'],
    [inicio, -14.8, -1.2, 'x,volume=0.800dB,alimiter=limit=0.8610:level=disabled:attack=5:release=60'],
    // Quieter, yet too high a peak.
    [inicio, -13.5, -0.5, 'x,volume=-0.500dB,alimiter=limit=0.8175:level=disabled:attack=5:release=60'],
    // A ceiling that is there stays, or goes down from where it is.
    [
      { ganho: 0.8, teto: -1.3 },
      -14.2,
      -1.1,
      'x,volume=1.000dB,alimiter=limit=0.8610:level=disabled:attack=5:release=60',
    ],
    [
      { ganho: 0.8, teto: -1.3 },
      -14,
      -0.9,
      'x,volume=0.800dB,alimiter=limit=0.8270:level=disabled:attack=5:release=60',
    ],
  ];
  for (const [antes, I, TP, depois] of casos) {
    const proxima = corrigir(antes, { I, TP }, -14);
    // No correction stays null here, and so is told apart from a chain that is left as it was.
    assert.equal(proxima && comCorrecao('x', proxima), depois, `${I} LUFS, ${TP} dBTP`);
  }
});
