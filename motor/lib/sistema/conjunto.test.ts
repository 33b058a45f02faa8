/*
 * Checks how emConjunto groups requests, retries a failed group one by one, and hands each caller
 * its own result.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { emConjunto } from './conjunto.ts';

test('requests of one moment share runs that a command line can hold, each with its own fate', async () => {
  const rodadas: number[][] = [];
  const dobrar = emConjunto<number, number>({
    tamanho: (n) => {
      if (Number.isNaN(n)) throw new Error('not a number');
      return n;
    },
    maximo: 100,
    executar: async (numeros) => {
      rodadas.push(numeros);
      if (numeros.includes(13)) throw new Error('unlucky');
      return numeros.map((n) => n * 2);
    },
  });
  const fins = await Promise.allSettled([1, 13, Number.NaN, 2, 20_000, 15_000].map(dobrar));
  assert.deepEqual(
    fins.map((fim) => (fim.status === 'fulfilled' ? fim.value : String(fim.reason))),
    [2, 'Error: unlucky', 'Error: not a number', 4, 40_000, 30_000],
  );
  // The first four sizes add up to 20,016; 15,000 more would pass 24,000 and opens a second run.
  // NaN throws before it is queued, so no run sees it.
  assert.deepEqual(rodadas, [[1, 13, 2, 20_000], [15_000], [1], [13], [2], [20_000]]);
});
