/*
 * Raw keyframe lists go through `chaves` first, and the tests then read values and movement from
 * them. The clip is 4 s long wherever a length is given.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ativa, chaves, opacidadeAnimada, valorEm } from './chaves.ts';

const NEUTRA = { escala: 1, x: 0, y: 0, rotacao: 0, opacidade: 1 };

test('any list reads as full keyframes in time order', () => {
  // The text '1.5' counts as a number, what isn't a record is dropped, and the two keys at second
  // 3 keep their order. `ambos` is left out because a missing curve means it.
  assert.deepEqual(
    chaves(
      [
        { t: 3, escala: '1.5', x: null, curva: 'ambos' },
        null,
        'x',
        { t: -1, y: 0.2, curva: 'linear', outra: 1 },
        { t: 3, rotacao: 10, curva: 'constructor' },
      ],
      4,
    ),
    [
      { t: -1, ...NEUTRA, y: 0.2, curva: 'linear' },
      { t: 3, ...NEUTRA, escala: 1.5 },
      { t: 3, ...NEUTRA, rotacao: 10 },
    ],
  );
  assert.deepEqual(chaves(undefined, 4), []);
});

test('one keyframe holds for the whole clip', () => {
  assert.deepEqual(chaves([{ escala: 1.3 }], 4), [
    { t: 0, ...NEUTRA, escala: 1.3 },
    { t: 4, ...NEUTRA, escala: 1.3 },
  ]);
  assert.equal(chaves([{ escala: 1.3 }]).length, 1);
});

test('geometry and opacity are told apart', () => {
  // A change of exactly 0.001 is no movement. In the last row the keys at -2 and 5 are hidden
  // behind those at 0 and 4, which stand on the edges.
  const casos: [unknown, boolean, boolean][] = [
    [null, false, false],
    [[{ escala: 1.3 }], true, false],
    [[{ opacidade: 0.5 }], false, true],
    [[{ t: 0 }, { t: 2, x: 0.1 }], true, false],
    [[{ t: 0 }, { t: 2, x: 0.001 }], false, false],
    [[{ t: 0 }, { t: 5, opacidade: 0 }], false, true],
    [[{ t: -2, opacidade: 0 }, { t: 0 }, { t: 4 }, { t: 5, opacidade: 0 }], false, false],
  ];
  for (const [lista, geometria, opacidade] of casos) {
    assert.equal(ativa(lista, 4), geometria, JSON.stringify(lista));
    assert.equal(opacidadeAnimada(lista, 4), opacidade, JSON.stringify(lista));
  }
  assert.equal(ativa([{ escala: 1.3 }]), true);
});

test('a value travels along the curve of the keyframe where its segment starts', () => {
  // Second 1.5 is a quarter of the way from 1 to 3, so `ambos` gives 1 + 0.25² × (3 - 0.5) =
  // 1.15625.
  const casos: [string | undefined, number][] = [
    [undefined, 1.15625],
    ['linear', 1.25],
    ['entrar', 1.0625],
    ['sair', 1.4375],
  ];
  for (const [curva, esperado] of casos) {
    const lista = chaves([
      { t: 1, curva },
      { t: 3, escala: 2, curva: 'linear' },
    ]);
    const valores = [0, 1, 1.5, 3, 9].map((t) => valorEm(lista, 'escala', t));
    assert.deepEqual(valores, [1, 1, esperado, 2, 2], curva);
  }
  assert.equal(valorEm([], 'opacidade', 1), 1);

  // Two keys at one second make a jump: the earlier one holds at that second itself, the later one
  // just after.
  const salto = chaves([{ t: 0 }, { t: 2, x: 0.1 }, { t: 2, x: 0.5 }, { t: 4, x: 0.5 }]);
  assert.equal(valorEm(salto, 'x', 2), 0.1);
  assert.equal(valorEm(salto, 'x', 2.001), 0.5);
});
