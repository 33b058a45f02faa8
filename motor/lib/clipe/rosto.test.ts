/*
 * Checks the way of a camera that follows a face, from seconds and places in the file to those of
 * the clip as shown. The last test puts its keys in after normalizing, so that the bad value
 * reaches `caminhoDoRosto` itself.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizarClipe } from '../../../comum/projeto.ts';
import { caminhoDoRosto } from './rosto.ts';

const CHAVES = [
  { t: 2, x: 0.2, y: 0.6 },
  { t: 4, x: 0.4, y: 0.6 },
  { t: 90, x: 0.9, y: 0.9 },
  { t: 91, x: 0.9, y: 0.9 },
];

test('the camera is at the face of each moment, in the picture as it is shown', () => {
  // The file plays from 2 to 10, so the key at 4 comes at (4 - 2) / 2 = 1 at double speed and at
  // 10 - 4 = 6 in reverse. Mirroring goes before turning: x 0.2 becomes 0.8, and 90 degrees then
  // give (1 - 0.6, 0.8).
  const casos: [clipe: object, caminho: number[][]][] = [
    [
      { velocidade: 2 },
      [
        [0, 0.2, 0.6],
        [1, 0.4, 0.6],
        [44, 0.9, 0.9],
      ],
    ],
    [
      { reverso: true },
      [
        [-80, 0.9, 0.9],
        [6, 0.4, 0.6],
        [8, 0.2, 0.6],
      ],
    ],
    [{ congelar: 5 }, [[0, 0.2, 0.6]]],
    [{ espelhar: true, congelar: 5 }, [[0, 0.8, 0.6]]],
    [{ espelhar: true, girar: 90, congelar: 5 }, [[0, 0.4, 0.8]]],
    [{ girar: 180, congelar: 5 }, [[0, 0.8, 0.4]]],
    [{ girar: 270, congelar: 5 }, [[0, 0.6, 0.8]]],
  ];
  for (const [campos, esperado] of casos) {
    const clipe = normalizarClipe({ entrada: 2, saida: 10, ...campos, rosto: { chaves: CHAVES } });
    const caminho = caminhoDoRosto(clipe, 2, 10).map(({ t, x, y }) =>
      [t, x, y].map((valor) => Math.round(valor * 1000) / 1000),
    );
    assert.deepEqual(caminho, esperado, JSON.stringify(campos));
  }
  // On a ramp the way bends with the speed: at half of it, the first second of the file takes two.
  const lento = normalizarClipe({ saida: 10, envelopeVelocidade: '0:0.5,10:0.5', rosto: { chaves: CHAVES } });
  // Clip second 2 is file second 3, halfway between the keys at 2 and 4, hence 0.30.
  assert.equal(
    caminhoDoRosto(lento, 2, 10)
      .find(({ t }) => Math.abs(t - 2) < 0.01)
      ?.x.toFixed(2),
    '0.30',
  );
});

test('keys that are no numbers are refused by name', () => {
  const chaves = JSON.parse('[{"t": 0, "x": "0)*iw,metadata=print", "y": 0.5}]');
  const clipe = { ...normalizarClipe({ saida: 1 }), rosto: { chaves } };
  assert.throws(() => caminhoDoRosto(clipe, 0, 1), /^Error: rosto\.chaves\[0\]\.x=/);
});
