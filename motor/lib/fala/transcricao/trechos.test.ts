/*
 * Checks on five shared words, each 0.4 s long and starting half a second apart, how marked words
 * become stretches of time and how a search term becomes word positions with a start time.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { procurar, trechosDe } from './trechos.ts';

const palavras = ['Boa', 'tarde!', 'Boa', 'noite,', 'gente'].map((texto, i) => ({
  texto,
  de: 1 + i * 0.5,
  ate: 1.4 + i * 0.5,
}));

test('what is kept of a text are stretches of the film, with the breaths between the words', () => {
  assert.deepEqual(trechosDe(palavras, [true, true, false, true, true]), [
    { de: 0.94, ate: 1.96 },
    { de: 2.44, ate: 3.46 },
  ]);
  // The margin of 5 would reach from -2 to 8.4, so the start is held at 0 and the end at
  // `duracao`.
  assert.deepEqual(trechosDe(palavras, [false, false, false, false, true], { duracao: 3.2, margem: 5 }), [
    { de: 0, ate: 3.2 },
  ]);
  const curta = [{ texto: 'é', de: 1, ate: 1.05 }];
  assert.deepEqual(trechosDe(curta, [true]), [{ de: 0.94, ate: 1.11 }]);
  // Without margins only 0.05 s remain, and a stretch must be longer than 0.08 s to be kept.
  assert.deepEqual(trechosDe(curta, [true], { margem: 0 }), []);
  // No sound is played twice around a very short word that goes.
  const coladas = [0, 1, 1.05].map((de, i) => ({ texto: 'a', de, ate: [1, 1.05, 2][i]! }));
  // The last stretch would begin at 0.99, inside the first, so it starts at 1.06 instead.
  assert.deepEqual(trechosDe(coladas, [true, false, true]), [
    { de: 0, ate: 1.06 },
    { de: 1.06, ate: 2.06 },
  ]);
});

test('a term is found by parts of its words, in any case and punctuation', () => {
  const boa = { inicio: 0, fim: 1, tempo: 1 };
  assert.deepEqual(procurar(palavras, ' boa  TARDE '), [boa]);
  assert.deepEqual(procurar(palavras, 'tar'), [{ inicio: 1, fim: 1, tempo: 1.5 }]);
  assert.deepEqual(procurar(palavras, 'gente boa'), []);
  assert.deepEqual(procurar(palavras, ' '), []);
});
