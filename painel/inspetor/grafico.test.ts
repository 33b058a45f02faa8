/*
 * Checks the points that `tracarGrafico` returns against positions worked out by hand, for a zoom
 * that grows, for a key before the clip's start and for a property that stays constant.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chaves } from '../../comum/chaves.ts';
import { tracarGrafico } from './grafico.ts';

const LISTA = chaves([
  { t: 1, escala: 1, curva: 'linear' },
  { t: 3, escala: 2 },
]);

test('the graph spans the whole clip, with larger values higher', () => {
  // Sample 45 of 120 is t = 1.5, where the zoom is 1.25: x = 10 + 280 × 1.5 / 4 = 115, y = 110 −
  // 100 × 0.25 = 85.
  const grafico = tracarGrafico(LISTA, 'escala', 4, 2);
  assert.deepEqual(
    [0, 45, 120].map((i) => grafico.linha[i]),
    [
      { x: 10, y: 110 },
      { x: 115, y: 85 },
      { x: 290, y: 10 },
    ],
  );
  assert.deepEqual(grafico.chaves, [
    { x: 80, y: 110 },
    { x: 220, y: 10 },
  ]);
  assert.equal(grafico.agulha, 150);
  // A key outside of the clip stands at its edge, for the view that is seen there.
  const cortado = tracarGrafico([{ ...LISTA[0]!, t: -1 }, LISTA[1]!], 'escala', 3, 2);
  assert.deepEqual(cortado.chaves, [
    { x: 10, y: 110 },
    { x: 290, y: 10 },
  ]);
});

test('a property that never changes runs across the middle', () => {
  assert.deepEqual(new Set(tracarGrafico(LISTA, 'x', 4, 0).linha.map(({ y }) => y)), new Set([60]));
});
