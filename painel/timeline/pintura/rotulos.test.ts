/*
 * Checks the text written on clips: which badges `selosDe` gives and in what order, and how
 * `rotuloDeDuracao` cuts a length.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe } from '../../../comum/projeto.ts';
import { rotuloDeDuracao, selosDe } from './rotulos.ts';

test('badges tell what is applied, a failure first', () => {
  // The first case expects nothing, because contrast alone earns no colour badge.
  const casos: [object, string][] = [
    [{ movimento: 'nenhum', log: 'nenhum', chaves: [], cor: { contraste: 1.2 } }, ''],
    [
      { velocidade: 1.25, reverso: true, chaves: [{ t: 0 }, { t: 1 }, { t: 2 }], _erroMidia: 'sem codec' },
      '⚠ 1.25× ◀ ◇3',
    ],
    [{ velocidade: 2, congelar: 1, mudo: true, espelhar: true }, '2× ❄ 🔇 ⇄'],
    [{ movimento: 'zoom', cor: { exposicao: -1 }, log: 'hlg' }, '⤢ ◐ LOG'],
  ];
  for (const [clipe, esperado] of casos) assert.equal(selosDe(normalizarClipe(clipe)).join(' '), esperado);
});

test('a length is cut to tenths, never rounded up', () => {
  // In floating point 0.3 − 0.1 falls just short of 0.2, and a bare floor would print 00:00.1.
  assert.deepEqual([75.96, 59.99, 0.3 - 0.1, 60].map(rotuloDeDuracao), [
    '01:15.9',
    '00:59.9',
    '00:00.2',
    '01:00.0',
  ]);
});
