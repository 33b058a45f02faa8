import assert from 'node:assert/strict';
import test from 'node:test';
import { quebrarEmLinhas } from './linhas.ts';

test('fills each line up to the limit and never splits a word that is wider than it', () => {
  // 40 + 10 + 50 fits exactly; the last word is wider than any line.
  assert.deepEqual(quebrarEmLinhas([40, 50, 1, 120], 10, 100), [
    { palavras: [0, 1], largura: 100 },
    { palavras: [2], largura: 1 },
    { palavras: [3], largura: 120 },
  ]);
  assert.deepEqual(quebrarEmLinhas([], 10, 100), []);
});
