/*
 * Pins down where `dividir` cuts a track's cards into windows, and which cards each window holds.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dividir } from './janelas.ts';

// Sorted, the starts are 0, 0, 50, 100, 150, 300, 350, and the fifth opens the second window. The
// title comes last in both because cards keep the order they were passed in.
test('cards go into films of a few, with each card in every film that it reaches into', () => {
  const titulo = { nome: 'título', de: 0, ate: 400 };
  const palavras = [0, 50, 100, 150, 300, 350].map((de) => ({ nome: `${de}`, de, ate: de + 50 }));
  assert.deepEqual(
    dividir([...palavras, titulo]).map(({ de, ate, cartas }) => [de, ate, cartas.map(({ nome }) => nome)]),
    [
      [0, 150, ['0', '50', '100', 'título']],
      [150, 401, ['150', '300', '350', 'título']],
    ],
  );
  // Without the title the fifth start is 300, so the first window ends by its last card, at 200 +
  // 1.
  assert.deepEqual(
    dividir(palavras).map(({ de, ate }) => [de, ate]),
    [
      // Nothing follows at once: one empty frame more.
      [0, 201],
      [300, 401],
    ],
  );
});
