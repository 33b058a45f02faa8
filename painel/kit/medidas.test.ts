/*
 * Checks the zoom bar's conversions and the format shapes against worked values.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { barraDaEscala, escalaDaBarra, formaDaProporcao } from './medidas.ts';

test('the zoom bar is logarithmic, and rests at its ends for a scale beyond them', () => {
  assert.deepEqual(
    [0, 500, 1000].map((posicao) => escalaDaBarra(posicao).toFixed(2)),
    ['3.00', '42.43', '600.00'],
  );
  // Scale 42 gives ln 14 / ln 200, about 0.498 of the travel.
  assert.deepEqual([0.5, 3, 42, 600, 1000].map(barraDaEscala), [0, 0, 498, 1000, 1000]);
});

test('the shapes of the formats look equally large', () => {
  // Ratio 5 comes to 55 by 11 before the width is capped at 46.
  assert.deepEqual(
    [9 / 16, 16 / 9, 1, 5].map((proporcao) => Object.values(formaDaProporcao(proporcao))),
    [
      [19, 30],
      [34, 19],
      [25, 25],
      [46, 11],
    ],
  );
});
