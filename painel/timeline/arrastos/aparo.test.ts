/*
 * Checks the trim arithmetic by running apararClipe and apararCartela on normalised clips and
 * cards, with no pointer or canvas. The table cases go through mudancas, which reports just the
 * fields that a single trim altered, so an expected empty object means that nothing changed. The
 * tests after the table trim again from the result of the trim before, which shows whether
 * keyframes and words survive a series of trims.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PADRAO } from '../../../comum/chaves.ts';
import { type Cartela, normalizarClipe, normalizarTexto } from '../../../comum/projeto.ts';
import type { Lado } from '../estado.ts';
import { apararCartela, apararClipe } from './aparo.ts';

/**
 * Six seconds of a 12 s file, placed at 10 on the timeline. The cut can grow by 2 s at its in
 * point and by 4 s at its out point, hence the stops at inicio 8 and saida 12 below.
 */
const CORTE = { caminho: '/a.mp4', inicio: 10, entrada: 2, saida: 8, _duracaoArquivo: 12 };
/**
 * Node times are seconds of the file, not of the timeline: at speed 2, half a timeline second
 * takes 1 s of file, so the node at 2.00 moves to 1.00.
 */
const RAMPA = '0.00:2.000,2.00:2.000,2.01:0.500,6.00:0.500';
const chave = (t: number, escala: number) => ({ ...PADRAO, t, escala });

/** The fields that the trim changes, to the millisecond. */
function mudancas(campos: object, lado: Lado, d: number): object {
  const clipe = normalizarClipe({ ...CORTE, ...campos });
  // Keyframe lists are compared by identity, so a trim that leaves them alone must hand back the
  // very same array. Comparing before rounding also lists a drift too small to show.
  const novos = Object.entries(apararClipe(clipe, lado, d)).filter(([nome, valor]) => valor !== clipe[nome]);
  const curto = (valor: unknown) => (typeof valor === 'number' ? Number(valor.toFixed(3)) : valor);
  return Object.fromEntries(novos.map(([nome, valor]) => [nome, curto(valor)]));
}

/**
 * Name, fields laid over CORTE, edge, timeline seconds dragged, expected changes. With the left
 * edge pulled by 50, the 6 s cut can lose 5.9 at most, so inicio is 10 + 5.9 and entrada 2 + 5.9.
 */
const CASOS: [string, object, Lado, number, object][] = [
  ['the left edge travels at the speed of the clip', { velocidade: 2 }, 'esq', 1, { inicio: 11, entrada: 4 }],
  ['the left edge stops at the start of the file', {}, 'esq', -5, { inicio: 8, entrada: 0 }],
  ['the left edge leaves a tenth of a second', {}, 'esq', 50, { inicio: 15.9, entrada: 7.9 }],
  ['a clip at 0 gets its head back', { inicio: 0 }, 'esq', -1, { entrada: 1 }],
  ['the right edge stops at the end of the file', {}, 'dir', 50, { saida: 12 }],
  ['the right edge leaves a tenth of a second', {}, 'dir', -50, { saida: 2.1 }],
  ['an open end is cut from the end of the file', { saida: null }, 'dir', -1, { saida: 11 }],
  ['an open end pulled outwards stays open', { saida: null }, 'dir', 1, {}],
  ['reversed, the left edge takes the out point', { reverso: true }, 'esq', 1, { inicio: 11, saida: 7 }],
  ['reversed, it stops at the end of the file', { reverso: true }, 'esq', -9, { inicio: 6, saida: 12 }],
  ['reversed, the right edge takes the in point', { reverso: true }, 'dir', 9, { entrada: 0 }],
  ['a still grows past its file', { congelar: 3 }, 'dir', 20, { congelar: 23 }],
  ['a still keeps its frame', { congelar: 3 }, 'esq', 1, { inicio: 11, congelar: 2 }],
  ['a photo is a still', { caminho: '/a.png', entrada: 0, saida: null }, 'dir', 1, { congelar: 5 }],
  [
    'the edge goes through a ramp',
    { envelopeVelocidade: RAMPA },
    'esq',
    0.5,
    { inicio: 10.5, entrada: 3, envelopeVelocidade: '0.00:2.000,1.00:2.000,1.01:0.500,5.00:0.500' },
  ],
  [
    'past its end a ramp keeps its last speed',
    { envelopeVelocidade: RAMPA },
    'dir',
    2,
    { saida: 9, envelopeVelocidade: `${RAMPA},7.00:0.500` },
  ],
  [
    'a reversed ramp counts from the out point',
    { envelopeVelocidade: RAMPA, reverso: true },
    'esq',
    0.5,
    { inicio: 10.5, saida: 7, envelopeVelocidade: '0.00:2.000,1.00:2.000,1.01:0.500,5.00:0.500' },
  ],
  ['no way changes nothing', { envelopeVelocidade: '0:1,6:0.5', chaves: [chave(9, 1)] }, 'dir', 0, {}],
  [
    'keyframes stay on their pictures, also before the new start',
    { chaves: [chave(0.5, 1), chave(2, 4)] },
    'esq',
    1,
    { inicio: 11, entrada: 3, chaves: [chave(-0.5, 1), chave(1, 4)] },
  ],
  [
    'a zoom in which the clip stands from its new start on has a keyframe there',
    { chaves: [chave(0.5, 1), chave(2, 4)] },
    'esq',
    3,
    { inicio: 13, entrada: 5, chaves: [chave(-2.5, 1), chave(-1, 4), chave(0, 4)] },
  ],
  [
    'the movement goes on towards a keyframe past the new end',
    { chaves: [chave(0, 1), chave(6, 2)] },
    'dir',
    -2,
    { saida: 6 },
  ],
];

for (const [nome, campos, lado, d, esperado] of CASOS)
  test(`trim of a clip: ${nome}`, () => assert.deepEqual(mudancas(campos, lado, d), esperado));

// If it were shifted like other keyframes, this one would stand at -3 after the first trim.
test('a clip that never moves keeps its one keyframe at its start', () => {
  const clipe = normalizarClipe({ ...CORTE, chaves: [chave(0, 2)] });
  for (const d of [3, -1]) {
    Object.assign(clipe, apararClipe(clipe, 'esq', d));
    assert.deepEqual(clipe.chaves, [chave(0, 2)]);
  }
});

test('one trim after the other leaves a single keyframe more', () => {
  const clipe = normalizarClipe({ ...CORTE, chaves: [chave(0, 1), chave(1, 3)] });
  // The trims take 4 s in all, so the keyframes at 0 and 1 end at -4 and -3. Those added at the
  // start by earlier trims must go, or they would remain at -2 and -1.
  for (const d of [2, 1, 1]) Object.assign(clipe, apararClipe(clipe, 'esq', d));
  assert.deepEqual(clipe.chaves, [chave(-4, 1), chave(-3, 3), chave(0, 3)]);
});

// At its shortest the clip shows 1 s, from 5 to 6 in the file, and all three keyframes lie outside
// it, at -3, -1 and 3.
test('a later drag back out finds the keyframes again', () => {
  const chaves = [chave(0, 1), chave(2, 3), chave(6, 2)];
  const clipe = normalizarClipe({ ...CORTE, chaves });
  for (const [lado, d] of [
    ['esq', 3],
    ['dir', -2],
    ['esq', -3],
    ['dir', 2],
  ] as const)
    Object.assign(clipe, apararClipe(clipe, lado, d));
  assert.deepEqual([clipe.inicio, clipe.entrada, clipe.saida, clipe.chaves], [10, 2, 8, chaves]);
});

test('a card keeps 0.3 s, and its words the moment at which they are spoken, also once it is saved', () => {
  const aparar = (cartela: Cartela, esq: number, dir: number): Cartela => {
    // Normalising after each edge plays the part of saving, so what a later trim needs has to
    // survive it.
    const semInicio = normalizarTexto({ ...cartela, ...apararCartela(cartela, 'esq', esq) });
    return normalizarTexto({ ...semInicio, ...apararCartela(semInicio, 'dir', dir) });
  };
  const palavras = [0, 1, 2].map((de) => ({ texto: 'oi', de, ate: de + 1 }));
  const inteira = normalizarTexto({ inicio: 2, fim: 5, palavras, _ouvidaAos: 12 });
  const casos: [esq: number, dir: number, inicio: number, fim: number, primeira: number][] = [
    [0, -9, 2, 2.3, 0],
    [-9, 0, 0, 5, 2],
    [9, 0, 4.7, 5, -2.7],
    [1, -1, 3, 4, -1],
    [-1, -1, 1, 4, 1],
  ];
  for (const [esq, dir, inicio, fim, primeira] of casos) {
    const aparada = aparar(inteira, esq, dir);
    assert.deepEqual([aparada.inicio, aparada.fim, aparada.palavras?.[0]?.de], [inicio, fim, primeira]);
    // The start went from 2 to its new place, and this moment goes as far: for a start at 4.7 it
    // is 12 + 2.7.
    assert.equal(aparada._ouvidaAos, 10 + inicio);
    // Dragging both edges back must restore the whole list, with the words that the shorter card
    // had left outside.
    assert.deepEqual(aparar(aparada, 2 - inicio, 5 - fim).palavras, palavras);
  }
});
