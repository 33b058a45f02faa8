/*
 * Checks how readings that start again from 0 with each film become one running total, in seconds
 * and then as a percentage.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contador, medidor } from './exportar.ts';

test('the films of a batch count on from one another', () => {
  const somar = contador();
  // A fall of more than 0.5 s means a new film; from 6 to 5.9 is the same one.
  assert.deepEqual([4, 10, 0, 6, 5.9, 10, 1].map(somar), [4, 10, 10, 16, 15.9, 20, 21]);
});

test('the preparation of a film takes the first tenth of its progress, and the encoding goes on from there', () => {
  const filme = [
    'preparo=0.500\n',
    'preparo=1.000\n',
    'out_time_us=0\n',
    'out_time_us=10000000\n',
    'out_time_us=20000000\n',
  ];
  // Each film has 20 of the 40 s. Halfway through its preparation it counts 0.05 × 20 = 1 s, which
  // is 2.5 %, rounded to 3.
  assert.deepEqual([...filme, ...filme].map(medidor(40, 2)), [3, 5, 5, 28, 50, 53, 55, 55, 78, 100]);
  assert.deepEqual(['', 'out_time_us=N/A\n', 'out_time_us=5000000\n'].map(medidor(20, 1)), [0, 0, 25]);
});
