import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contador } from './exportar.ts';

test('the films of a batch count on from one another', () => {
  const somar = contador();
  assert.deepEqual([4, 10, 0, 6, 5.9, 10, 1].map(somar), [4, 10, 10, 16, 15.9, 20, 21]);
});
