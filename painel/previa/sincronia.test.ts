/*
 * Pins the rules of `sincronia.ts` as tables of plain values, with no media element or page
 * involved. Each test calls the functions directly, so a changed threshold or limit shows up here
 * as a changed row. The functions keep no state: what happened before, such as a jump, a running
 * seek or the current clock, is passed in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CLIPE_PADRAO, type Clipe } from '../../comum/projeto.ts';
import {
  deveBuscar,
  escolherLider,
  fatorDeChegada,
  type Marcha,
  marchaDe,
  tempoNaLinha,
} from './sincronia.ts';

test('only a clip at one speed that elements can play may be the clock', () => {
  // The ramp is read at 12 - 10 = 2 s, halfway from 1 to 2, hence 1.5; the clip's own speed of 3
  // plays no part.
  const casos: [Partial<Clipe>, Marcha | null][] = [
    [{ velocidade: 2 }, { taxa: 2, fiel: true }],
    [{ velocidade: 8 }, { taxa: 4, fiel: false }],
    [
      { velocidade: 3, envelopeVelocidade: '0:1,4:2' },
      { taxa: 1.5, fiel: false },
    ],
    [{ congelar: 2 }, null],
    [{ caminho: 'foto.png' }, null],
    [{ reverso: true }, null],
  ];
  for (const [campos, marcha] of casos)
    assert.deepEqual(marchaDe({ ...CLIPE_PADRAO, entrada: 10, saida: 14, ...campos }, 12), marcha);
});

test('drift is left alone up to half a second, while a jump or a short cut is followed', () => {
  // At rate 1 a jump tolerates 0.05 s, so 0.2 is sought and 0.02 is not.
  const casos: [desvio: number, salto: boolean, buscando: boolean, busca: boolean][] = [
    [0.49, false, false, false],
    [-0.51, false, false, true],
    [3, false, true, false],
    [3, true, true, true],
    [0.2, true, false, true],
    [0.02, true, false, false],
  ];
  for (const [desvio, salto, buscando, busca] of casos)
    assert.equal(
      deveBuscar(desvio, 1, { salto, buscando }),
      busca,
      JSON.stringify([desvio, salto, buscando]),
    );
});

test('an element that came late closes in by its rate, and once it has begun goes all the way', () => {
  // 0.03 * 4 = 0.12 rounds to a step of 0.1; 0.4 * 4 = 1.6 is capped at 0.3.
  assert.deepEqual(
    [0.015, 0.03, -0.05, 0.4].map((atraso) => fatorDeChegada(atraso, false)),
    [1, 1.1, 0.8, 1.3],
  );
  assert.ok(fatorDeChegada(0.015, true) > 1);
});

test('the picture leads, but takes over from a sound only once it has caught up', () => {
  const som = (el: string) => ({ el, imagem: false, assentado: true });
  const imagem = (assentado: boolean) => ({ el: 'video', imagem: true, assentado });
  assert.equal(escolherLider([imagem(true), som('a')], 'a')?.el, 'video');
  assert.equal(escolherLider([imagem(false), som('a'), som('b')], 'b')?.el, 'b');
  // The current clock is no longer running, so the first settled element takes over.
  assert.equal(escolherLider([imagem(false), som('a'), som('b')], 'gone')?.el, 'a');
  assert.equal(escolherLider([imagem(false)], undefined)?.el, 'video');
  assert.equal(escolherLider([], 'video'), null);
});

test("an element's time maps onto the timeline through its clip, never before 0", () => {
  const trecho = { inicio: 3, entrada: 10, velocidade: 2 };
  // 3 + (14 - 10) / 2 = 5, while 1 would land at -1.5.
  assert.deepEqual(
    [14, 1, Number.NaN].map((tempo) => tempoNaLinha(trecho, tempo)),
    [5, null, null],
  );
});
