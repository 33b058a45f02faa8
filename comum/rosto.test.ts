/*
 * Checks where a face-following crop is centred over time, and which keys of a whole recording a
 * clip keeps. The second test cuts its stretches from one shared row of evenly spaced keys.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { centroEm, chavesDoTrecho } from './rosto.ts';

const CHAVES = [0, 1, 2, 3, 4, 5, 6].map((t) => ({ t, x: t / 10, y: 0.5 }));

test('the crop follows the face with a smooth step and rests outside its keys', () => {
  const chaves = [
    { t: 1, x: 0.2, y: 0.4 },
    { t: 3, x: 0.6, y: 0.4 },
  ];
  // At 1.5 a quarter of the way is gone: 3·0.25² − 2·0.25³ = 0.15625, times 0.4, plus 0.2, is
  // 0.2625.
  const casos: [number, number][] = [
    [0, 0.2],
    [1.5, 0.2625],
    [2, 0.4],
    [9, 0.6],
  ];
  for (const [t, x] of casos) assert.ok(Math.abs(centroEm(chaves, t).x - x) < 1e-9, `${t}`);
  assert.deepEqual(centroEm([], 2), { x: 0.5, y: 0.5 });
});

test('a clip takes only the keys that move its own stretch, mirrored when it runs backwards', () => {
  // Reversed, t becomes de + ate − t: from 0 to 1.5, the key at 2 lands at −0.5, ahead of the
  // stretch.
  const casos: [de: number, ate: number, reverso: boolean, esperado: [number, number][]][] = [
    [
      2,
      3.5,
      false,
      [
        [2, 0.2],
        [3, 0.3],
        [4, 0.4],
      ],
    ],
    [
      2.5,
      2.8,
      false,
      [
        [2, 0.2],
        [3, 0.3],
      ],
    ],
    [8, 9, false, [[6, 0.6]]],
    [
      2,
      3.5,
      true,
      [
        [1.5, 0.4],
        [2.5, 0.3],
        [3.5, 0.2],
      ],
    ],
    [
      0,
      1.5,
      true,
      [
        [-0.5, 0.2],
        [0.5, 0.1],
        [1.5, 0],
      ],
    ],
    [3, 3, false, [[3, 0.3]]],
  ];
  for (const [de, ate, reverso, esperado] of casos)
    assert.deepEqual(
      chavesDoTrecho(CHAVES, de, ate, reverso).map(({ t, x }) => [t, x]),
      esperado,
      `${de}..${ate}`,
    );
  // A still without keys gets none, not the middle of the frame.
  assert.deepEqual(chavesDoTrecho([], 3, 3), []);
});
