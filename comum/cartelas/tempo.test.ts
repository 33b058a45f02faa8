/*
 * Checks which start and end a card from 1 to 4 gets when one of them is set.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comTempo } from './tempo.ts';

test('a card whose start is set behind its end moves there with its length, as one whose end is set before its start', () => {
  // An end at 0.8 would put the start at -2.2, so that is held at 0.
  const casos: [qual: 'inicio' | 'fim', t: number, tempos: [number, number]][] = [
    ['inicio', 2, [2, 4]],
    ['inicio', 5, [5, 8]],
    ['fim', 9, [1, 9]],
    ['fim', 0.8, [0, 0.8]],
  ];
  for (const [qual, t, [inicio, fim]] of casos)
    assert.deepEqual(comTempo({ inicio: 1, fim: 4 }, qual, t), { inicio, fim }, `${qual} ${t}`);
});
