import assert from 'node:assert/strict';
import { test } from 'node:test';
import { escreverCurva, lerCurva } from './curvas.ts';

test('a curve string is read as rising points within 0 to 1, one per level of 255', () => {
  const casos: [unknown, [number, number][]][] = [
    ['', []],
    [null, []],
    ['  ', []],
    [
      '0.5/0.6 0/0\n1/1',
      [
        [0, 0],
        [0.5, 0.6],
        [1, 1],
      ],
    ],
    [
      '-0.2/0.1 1.5/7',
      [
        [0, 0.1],
        [1, 1],
      ],
    ],
    [
      '0/0 0.5/0.2 0.5/0.9 1/1',
      [
        [0, 0],
        [0.5, 0.2],
        [1, 1],
      ],
    ],
    // 0.0039 · 255 is still level 0, 0.004 · 255 is level 1.
    [
      '0/0 0.0039/0.5 0.004/0.6',
      [
        [0, 0],
        [0.004, 0.6],
      ],
    ],
    ['0.5/', [[0.5, 0]]],
  ];
  for (const [texto, pontos] of casos) {
    assert.deepEqual(
      lerCurva(texto),
      pontos.map(([x, y]) => ({ x, y })),
      String(texto),
    );
  }
});

test('a text that holds anything but points is refused by the name of its field', () => {
  for (const texto of [
    "0/0 1/1',metadata=mode=print",
    'abc',
    '0/0 0.5/x',
    '0/0/0',
    '0.5',
    '0/0,1/1',
    7,
    {},
  ]) {
    assert.throws(() => lerCurva(texto, 'curvaR'), /^Error: curvaR=.* não é uma curva — use pontos/);
  }
});

test('a curve is written in its shortest form, and not at all when it changes nothing', () => {
  const casos: [[number, number][], string][] = [
    [
      [
        [0, 0.1],
        [0.33333, 0.5],
        [1.2, -0.1],
      ],
      '0/0.1 0.333/0.5 1/0',
    ],
    [
      [
        [0, 0],
        [0.5, 0.5],
        [1, 1],
      ],
      '0/0 0.5/0.5 1/1',
    ],
    [
      [
        [0, 0.00005],
        [0.99995, 1],
      ],
      '',
    ],
    [[[0.5, 0.2]], ''],
  ];
  for (const [pontos, texto] of casos) assert.equal(escreverCurva(pontos.map(([x, y]) => ({ x, y }))), texto);
});
