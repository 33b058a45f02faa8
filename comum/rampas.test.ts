/*
 * Checks the text that a speed preset becomes for a given length, how long a clip then lasts, and
 * how flat and unknown presets are answered.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { aplicar, constante, lista } from './rampas.ts';
import { duracaoFinal } from './velocidade.ts';

test('a preset stretches over the clip, however short, and lasts what its shape says', () => {
  assert.equal(aplicar('impacto', 5), '0.00:1.000,2.00:1.000,2.35:0.300,3.00:0.300,3.35:1.000,5.00:1.000');
  // Lengths under 0.2 s count as 0.2, and so does null, so the middle point lands at 0.10.
  assert.equal(aplicar('onda', 0.1), '0.00:0.500,0.10:3.000,0.20:0.500');
  assert.equal(aplicar('onda', null), '0.00:0.500,0.10:3.000,0.20:0.500');

  // In 'onda' each 5 s half runs between speeds 0.5 and 3 and lasts 5 * ln(6) / 2.5 = 3.5835 s,
  // together 7.1670.
  const duracoes = lista().map(({ id }) => [id, duracaoFinal(aplicar(id, 10), 10).toFixed(4)]);
  assert.deepEqual(duracoes, [
    ['impacto', '14.0413'],
    ['freada', '5.6479'],
    ['arrancada', '8.6501'],
    ['chegada', '6.6742'],
    ['saida', '6.6742'],
    ['onda', '7.1670'],
    ['soco', '15.3201'],
    ['hyperlapse', '2.5000'],
  ]);
});

test('only the flat preset has one constant speed', () => {
  // Every object inherits 'constructor', so a plain lookup would find something that is no preset.
  assert.deepEqual(['impacto', 'hyperlapse', 'constructor'].map(constante), [null, 4, null]);
});

test('an unknown preset is refused with the list of those that exist', () => {
  assert.throws(() => aplicar('constructor', 5), {
    message:
      'modelo de rampa "constructor" não existe — opções: impacto, freada, arrancada, chegada, saida, onda, soco, hyperlapse',
  });
});
