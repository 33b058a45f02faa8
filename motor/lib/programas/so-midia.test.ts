/*
 * Checks which guards protegerEntradas drops once 300 inputs would overflow a Windows command
 * line.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { protegerEntradas } from './so-midia.ts';

test('a film of many files still fits on a Windows command line, and what is no media keeps its guard', async () => {
  const entradas = Array.from({ length: 300 }, (_, i) => ['-i', `C:/filmes/${i}.mp4`]).flat();
  const args = await protegerEntradas(entradas, async (arquivo) => arquivo !== 'C:/filmes/0.mp4');
  assert.ok(args.join(' ').length < 32_000);
  // Index 1 is the format list, so file 0 stays guarded and file 1 follows bare.
  assert.deepEqual([args[0], ...args.slice(2, 6)], ['-format_whitelist', ...entradas.slice(0, 4)]);
});
