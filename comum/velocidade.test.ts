/*
 * Checks speed ramps: how their text is read, when they count as active, and how file time and
 * timeline time convert into each other.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ativa, duracaoFinal, pontos, tempoDeFonte, tempoDeSaida } from './velocidade.ts';

const perto = (valor: number, esperado: number, folga = 5e-5): void =>
  assert.ok(Math.abs(valor - esperado) <= folga, `${valor} is not ${esperado}`);

test('a ramp text of any shape reads as sorted points from 0 to the end of the cut', () => {
  // Speeds are held between 0.1 and 8, and times before 0 move to 0. A last point beyond the given
  // length stays where it is, as 9 does with length 4.
  const casos: [unknown, number | undefined, [number, number][]][] = [
    ['', undefined, [[0, 1]]],
    [null, undefined, [[0, 1]]],
    [
      '3:2,1:0.5',
      undefined,
      [
        [0, 0.5],
        [1, 0.5],
        [3, 2],
      ],
    ],
    ['0:20', undefined, [[0, 8]]],
    ['-2:0.5', undefined, [[0, 0.5]]],
    [' 0 : 0.05 ', undefined, [[0, 0.1]]],
    [
      '0:2,1:abc',
      undefined,
      [
        [0, 2],
        [1, 1],
      ],
    ],
    [
      '0:1,1.5s',
      3,
      [
        [0, 1],
        [1.5, 1],
        [3, 1],
      ],
    ],
    [
      '0:1,9:2',
      4,
      [
        [0, 1],
        [9, 2],
      ],
    ],
  ];
  for (const [texto, duracao, esperados] of casos) {
    assert.deepEqual(
      pontos(texto, duracao).map(({ t, v }) => [t, v]),
      esperados,
      String(texto),
    );
  }
});

test('only a ramp that changes something is active', () => {
  // A lone point counts only when it lies after 0, because pontos then adds a second one at 0.
  for (const texto of ['0:0.3,6:0.3', '2:0.5', '0:1,3:2']) assert.equal(ativa(texto), true, texto);
  for (const texto of ['', '0:0.5', '0:1,3:1', undefined]) assert.equal(ativa(texto), false, String(texto));
});

test('the length under a ramp is the exact integral', () => {
  perto(duracaoFinal('', 4), 4);
  perto(duracaoFinal('0:0.3,6:0.3', 6), 20);
  // The slope is -0.25, so the first 2 seconds take ln(0.5) / -0.25 = 2.772589; the other 2 at
  // half speed take 4.
  perto(duracaoFinal('0:1,2:0.5', 4), 6.772589);
  perto(duracaoFinal('0:1,6:0.5', 6), 8.317766);
  perto(duracaoFinal('0:1,2:2,4:1', 4), 2.772589);
  // Two points at the same t are a jump in speed, which takes no time itself: 2/1 + 2/2 = 3.
  perto(duracaoFinal('0:1,2:1,2:2,4:2', 4), 3);
  perto(duracaoFinal('0:1,8:3', 4), 2.772589);
});

test('a timeline moment leads to the file moment that stands there, and back', () => {
  perto(tempoDeFonte(pontos('0:1,6:0.5', 6), 4), 3.401624);
  perto(tempoDeFonte(pontos('0:0.5,6:0.5', 6), 5), 2.5);

  const soco = pontos('0:1,2.2:1,2.5:3,2.5:2,2.8:0.25,3.6:0.25,4.1:1', 5);
  // The round trip must hold on both sides of the jump at 2.5 and on it, far more tightly than the
  // rounded figures above.
  for (const fonte of [0, 1, 2.35, 2.5, 2.79, 3, 4, 5])
    perto(tempoDeFonte(soco, tempoDeSaida(soco, fonte)), fonte, 1e-9);
  assert.equal(tempoDeFonte(soco, 99), 5);
  assert.equal(tempoDeFonte(soco, -1), 0);
});
