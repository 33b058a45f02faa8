/*
 * Feeds progress lines with made-up clock times to the reader and checks the latency and length it
 * settles on.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { leitorDeProgresso } from './leituras.ts';

test('the latency is the smallest of the first second, not that of a first line that came late', () => {
  const gravacao = { disparo: 10_000, latenciaMs: null, gravadoS: 0 };
  const ler = leitorDeProgresso(gravacao);
  for (const [agora, micros] of [
    [10_100, 'N/A'],
    [10_150, 0],
    [10_500, 20_000],
    [10_550, 245_000],
    [10_700, 300_000],
    // A card whose clock runs fast would pull a long take ever earlier.
    [70_000, 59_900_000],
  ] as const)
    ler(`out_time_us=${micros}`, agora);
  // The lines within the window give 480, 305 and 400 ms; the last would give 100.
  assert.deepEqual(gravacao, { disparo: 10_000, latenciaMs: 305, gravadoS: 59.9 });
});
