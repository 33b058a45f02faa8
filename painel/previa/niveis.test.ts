/*
 * Pins the meter scales and their frame-by-frame fall to known signals.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nivelDe, reter, rotuloDeDb } from './niveis.ts';

test('a fader reads in decibels with a sign', () => {
  assert.deepEqual([1, 2, 0.5, 0].map(rotuloDeDb), ['+0.0', '+6.0', '−6.0', '−∞']);
});

test('a meter spans 54 dB, rises at once and falls by frames', () => {
  // Whole periods of 16 samples give an RMS of 0.707, about -3 dB: (54 - 3) / 54 is 94%.
  const seno = Float32Array.from({ length: 512 }, (_, i) => Math.sin((i * Math.PI) / 8));
  const silencio = new Float32Array(512);
  assert.deepEqual([seno, silencio].map(nivelDe).map(Math.round), [94, 0]);
  const medidor = { pico: 1, queda: 60 };
  reter(medidor, silencio);
  // One silent frame: 1 × 0.92 and 60 × 0.86.
  assert.deepEqual(medidor, { pico: 0.92, queda: 51.6 });
  reter(medidor, seno);
  assert.deepEqual([medidor.pico, Math.round(medidor.queda)], [1, 94]);
});
