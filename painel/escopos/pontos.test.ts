/*
 * Takes curve texts through the same steps as the editor: parse, press, then drag or remove, with
 * positions from 0 to 1. Results are compared as curve text or as the x values left.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { escreverCurva } from '../../comum/curvas.ts';
import { mover, pegar, pontosEditaveis, remover } from './pontos.ts';

type Lugar = [x: number, y: number];

/**
 * At this size the 11 pixel reach is 0.055 of a side, so a press at 0.33/0.43, about 8.5 pixels
 * off, still takes the point 0.3/0.4.
 */
const CAIXA = { largura: 200, altura: 200 };
const CURVA = '0/0 0.3/0.4 0.6/0.7 1/1';
const ponto = ([x, y]: Lugar) => ({ x, y });

test('a press takes a point or makes one, and a drag keeps the points in order', () => {
  const casos: [nome: string, curva: string, de: Lugar, para: Lugar, esperada: string | null][] = [
    ['a new point', '', [0.5, 0.7], [0.5, 0.5], '0/0 0.5/0.5 1/1'],
    ['too near to an end', '', [0.99, 0.5], [0.5, 0.5], null],
    ['past the next point', CURVA, [0.33, 0.43], [0.9, 0.2], '0/0 0.585/0.2 0.6/0.7 1/1'],
    ['past the previous point', CURVA, [0.6, 0.7], [0, 1], '0/0 0.3/0.4 0.315/1 1/1'],
    ['an end', '0.1/0 0.9/1', [0.1, 0], [0.5, 0.2], '0.1/0.2 0.9/1'],
    [
      'no room between the neighbours',
      '0.5/0 0.51/0.5 0.52/1',
      [0.51, 0.5],
      [0, 0.6],
      '0.5/0 0.51/0.6 0.52/1',
    ],
    ['a stored curve of one point', '0.5/0.9', [1, 1], [1, 0.8], '0/0 1/0.8'],
  ];
  for (const [nome, curva, de, para, esperada] of casos) {
    const pega = pegar(pontosEditaveis(curva), ponto(de), CAIXA);
    assert.equal(pega && escreverCurva(mover(pega, ponto(para))), esperada, nome);
  }
});

test('only an inner point can be removed', () => {
  const sem = (onde: Lugar) => remover(pontosEditaveis(CURVA), ponto(onde), CAIXA)?.map(({ x }) => x);
  assert.deepEqual(sem([0.3, 0.4]), [0, 0.6, 1]);
  // Both ends are found but kept, while 0.3/0.46 is 12 pixels from its point and finds nothing.
  assert.deepEqual([sem([0, 0]), sem([1, 1]), sem([0.3, 0.46])], [undefined, undefined, undefined]);
});
