/*
 * Pins down by worked numbers when words light up, how a text splits into letters, where effects
 * move an image and which formulas are refused. Word times go in as seconds from the start of
 * their card and come out on the timeline: 0.5 in a card that starts at 10 lights at 10.5.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { formula } from './expressao.ts';
import { janelas, letrasDe, movimentoSfx } from './legendas.ts';

test('a word stays lit until the next one starts, the last one until the end of its card at most', () => {
  const palavras = [
    { texto: 'um', de: 0.5, ate: 0.7 },
    { texto: 'dois', de: 1, ate: 1 },
    { texto: 'três', de: 1.4, ate: 1.9 },
  ];
  const ultima = (fim: number) => janelas({ inicio: 10, fim, palavras })[2];
  assert.deepEqual(janelas({ inicio: 10, fim: 12, palavras }), [
    { de: 10.5, ate: 11, dita: 0.2 },
    { de: 11, ate: 11.4, dita: 0.3 },
    { de: 11.4, ate: 12, dita: 0.5 },
  ]);
  // With room to spare, the last word stays lit 0.25 s past its end: 10 + 1.9 + 0.25 = 12.15.
  assert.deepEqual(ultima(20), { de: 11.4, ate: 12.15, dita: 0.5 });
  assert.deepEqual(ultima(11.45), { de: 11.4, ate: 11.45, dita: 0.08 });
  assert.deepEqual(janelas({ inicio: 0, fim: 1, palavras: null }), []);

  // Without `_cedeu`, starts stay put even beyond the card's end. Where its `fim` equals the
  // card's, late words are drawn in before that end, 0.06 s apart: 10.78 and 10.84 for 10.9. A
  // differing `fim` leaves them alone.
  const acesas = (fins: object) => janelas({ inicio: 10, palavras, fim: 10.9, ...fins }).map(({ de }) => de);
  assert.deepEqual(acesas({}), [10.5, 11, 11.4], 'shortened by hand');
  assert.deepEqual(
    acesas({ _cedeu: { inicio: 10, fim: 10.9, de: 10, ate: 12 } }),
    [10.5, 10.78, 10.84],
    'gave way',
  );
  assert.deepEqual(
    acesas({ _cedeu: { inicio: 10, fim: 11.2, de: 10, ate: 12 } }),
    [10.5, 11, 11.4],
    'gave way, then shortened',
  );
});

test('words that a trim left before their card are not lit before it starts', () => {
  const palavras = [-1, -0.25, 0.5].map((de) => ({ texto: 'oi', de, ate: de + 0.5 }));
  const acesas = janelas({ inicio: 10, fim: 11, palavras }).map(({ de, ate }) => `${de}–${ate}`);
  // The first word's successor would start at 9.75, also before the card, so both limits become 10
  // and its window is empty.
  assert.deepEqual(acesas, ['10–10', '10–10.5', '10.5–11']);
});

test('an emoji and an accented letter are one letter each', () => {
  assert.deepEqual(letrasDe('e\u0301👩‍🚀!'), ['e\u0301', '👩‍🚀', '!']);
});

test('an effect gives pixels, radians and a factor, and nothing before its word', () => {
  // At 0.01 s both steps are still at 0, which makes the sign -1: 600 * 0.045 gives -27 and 100 *
  // 0.055 gives -5.5.
  assert.deepEqual(movimentoSfx('glitch', 0.01, 600, 100), { dx: -27, dy: -5.5, giro: 0, zoom: 1 });
  assert.deepEqual(movimentoSfx('glitch', 0.3, 600, 100), { dx: 0, dy: 0, giro: 0, zoom: 1 });
  assert.equal(movimentoSfx('pendulo', 0, 600, 100)?.giro, (-13 * Math.PI) / 180);
  assert.equal(movimentoSfx('soco', 0, 600, 100)?.zoom, 1.45);
  // `constructor` is inherited by plain objects, so only a lookup of own keys refuses it. NaN
  // fails `u >= 0`, where a test for `u < 0` would let it through.
  for (const [id, u] of [
    ['nenhum', 1],
    ['', 1],
    ['constructor', 1],
    ['soco', -0.1],
    ['soco', Number.NaN],
  ] as const) {
    assert.equal(movimentoSfx(id, u, 600, 100), null, `${id} ${u}`);
  }
});

test('a formula that makes no sense is refused', () => {
  assert.throws(() => formula('2*(t+1'), /falta "\)"/);
  assert.throws(() => formula('1 2'), /"2" não cabe/);
  assert.throws(() => formula('constructor(1)'), /constructor não existe/);
});
