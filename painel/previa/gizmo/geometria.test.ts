/*
 * Checks the drag arithmetic by feeding made-up presses and pointer positions to the pure
 * functions, with no DOM involved.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PADRAO } from '../../../comum/chaves.ts';
import { type Aperto, escalaArrastada, esticadoArrastado, giroArrastado } from './geometria.ts';

const aperto = (x: number, y: number, inicial = {}): Aperto => ({
  ponto: { x, y },
  quadro: { largura: 400, altura: 200 },
  inicial: { ...PADRAO, ...inicial },
  alcance: { x: 1, y: 1 },
});

test('a turn snaps to right angles, with Shift to 15°, and never jumps by a whole turn', () => {
  // Pressed at angle 0, the turn is `de` plus the pointer's angle. 87.1 lies 2.9° from 90 and
  // snaps, while 86.99 lies 3.01° away and stays. In the last row -160 becomes 200, the equal
  // angle nearest to 170.
  const casos: [de: number, ponteiro: number, anterior: number, shift: boolean, esperado: number][] = [
    [0, 87.1, 80, false, 90],
    [0, 86.99, 80, false, 86.99],
    [0, 52.6, 50, true, 60],
    [350, 50, 390, false, 400],
    [0, -160, 170, false, 200],
  ];
  for (const [rotacao, graus, anterior, shift, esperado] of casos) {
    const ponteiro = { x: Math.cos((graus * Math.PI) / 180), y: Math.sin((graus * Math.PI) / 180) };
    assert.equal(giroArrastado(aperto(100, 0, { rotacao }), ponteiro, { anterior, shift }), esperado);
  }
});

test('scale and stretch follow the distance from the centre, and no clip gets smaller than the frame', () => {
  // The press is 50 pixels from the centre, so 75 gives 2 × 1.5 = 3; 0 and 900 run into the
  // limits.
  const escalas = [0, 75, 900].map((y) => escalaArrastada(aperto(30, 40, { escala: 2 }), { x: 0, y }));
  assert.deepEqual(escalas, [1, 3, 8]);
  const guardadas = [0, 75].map((y) => escalaArrastada(aperto(30, 40, { escala: 0.5 }), { x: 0, y }));
  assert.deepEqual(guardadas, [0.5, 0.75]);
  // Only x counts for the width, by its magnitude: -150 gives 2 × 1.5 = 3.
  const larguras = [0, -150, 900].map((x) => esticadoArrastado(aperto(100, 0), { x, y: 70 }, 'largura', 2));
  assert.deepEqual(larguras, [0.1, 3, 8]);
  // Turned by 90°, the handle of the width stands below the centre.
  assert.equal(esticadoArrastado(aperto(0, 100, { rotacao: 90 }), { x: 9, y: 150 }, 'largura', 1), 1.5);
});
