/*
 * Checks how seconds of a clip's file map to seconds of the timeline, and that cutting a clip into
 * pieces agrees with that mapping. The tests build small clips from one shared base and compare
 * positions worked out by hand. The caption test instead runs the same cut twice, through
 * `cortarEmPedacos` and through `cortarNoFilme`, and expects captions to land where the pieces do.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cortarNoFilme } from '../cortes.ts';
import { type Clipe, criarNormalizador, normalizarClipe, normalizarTexto } from '../projeto.ts';
import { cortarEmPedacos } from './em-trechos.ts';
import { batidasNaTimeline, tempoNaTimeline, trechoNaTimeline, vaosEntre } from './momentos.ts';

const { normalizar } = criarNormalizador((prefixo) => prefixo);

/** 2× for the first two seconds of the cut, then 1×. */
const RAMPA = '0:2,2:2,2.001:1,8:1';

/**
 * Unless overridden, the clip plays file seconds 2 to 10 at timeline 10 to 18. `campos` is spread
 * last, so its values skip `normalizarClipe`.
 */
const clipe = (campos: Partial<Clipe>): Clipe => ({
  ...normalizarClipe({ caminho: 'a.mp4', inicio: 10, entrada: 2, saida: 10 }),
  ...campos,
});

const trechos = (...pares: [number, number][]) => pares.map(([inicio, fim]) => ({ inicio, fim }));

test('a moment of the file reaches the timeline through speed, ramp and direction', () => {
  // With the ramp, second 5 lies 3 s past the in point: 2 s at 2× take 1 s, the last one at 1×
  // another, hence 12. Reversed, the ramp counts from the out point, so second 9 is 1 s in, at
  // 10.5.
  const casos: [campos: Partial<Clipe>, noArquivo: number, naTimeline: number][] = [
    [{}, 5, 13],
    [{}, 1, 9],
    [{ velocidade: 2 }, 5, 11.5],
    [{ reverso: true }, 5, 15],
    [{ envelopeVelocidade: RAMPA }, 5, 12],
    [{ envelopeVelocidade: RAMPA, reverso: true }, 9, 10.5],
  ];
  for (const [campos, noArquivo, naTimeline] of casos) {
    const lido = tempoNaTimeline(clipe(campos), noArquivo);
    assert.ok(Math.abs(lido - naTimeline) < 0.002, `${JSON.stringify(campos)}: ${lido}`);
  }
});

test('the pieces stay inside the trim, and only the outer ones keep identity and transition', () => {
  const marcas = { _silencios: [], _trechosComSom: [] };
  const inteiro = clipe({ ...marcas, _id: 'c1', id: 'a', grupo: 'g', transicao: 'fade', velocidade: 2 });
  // The first stretch ends before the in point and yields no piece; the others are clamped to 2–4
  // and 8–10.
  const corte = cortarEmPedacos(inteiro, trechos([0, 1], [1.5, 4], [8, 12]));
  assert.deepEqual(
    corte?.pedacos.map((p) => [p.inicio, p.entrada, p.saida, p._id, p.id, p.grupo, p.transicao]),
    [
      [10, 2, 4, 'c1', 'a', 'g', 'corte'],
      [11, 8, 10, undefined, undefined, undefined, 'fade'],
    ],
  );
  // At 2× the clip lasted 4 s and its pieces last 2, so what follows moves by -2. File second 8
  // used to play at 10 + 6 / 2 = 13.
  assert.deepEqual([corte.deslocamento, corte.lugaresAntigos], [-2, [10, 13]]);
  assert.ok(corte.pedacos.every((pedaco) => Object.keys(marcas).every((campo) => !(campo in pedaco))));
  // Only 0.01 s lies inside the trim, too short for a piece.
  assert.equal(cortarEmPedacos(inteiro, trechos([0, 2.01])), null);
});

test('a reversed clip begins with its last stretch, and an unmeasured file loses none', () => {
  const reverso = cortarEmPedacos(clipe({ reverso: true }), trechos([2, 3], [7, 9]));
  assert.deepEqual([reverso?.pedacos[0]?.entrada, reverso?.lugaresAntigos], [7, [11, 17]]);
  assert.equal(cortarEmPedacos(clipe({ saida: null }), trechos([2, 3], [7, 9]))?.pedacos.length, 2);
});

test('the gaps between stretches stay inside the window, and a sliver is none', () => {
  // The 0.03 s before the first stretch and the 0.04 s before 5.04 are the slivers.
  const ditos = trechos([2.03, 3], [4, 5], [5.04, 6], [9, 12]);
  assert.deepEqual(vaosEntre(ditos, 2, 8), trechos([3, 4], [6, 8]));
});

test('captions stay on their words through dozens of cuts too short to see, and under a transition', () => {
  const palavras = Array.from({ length: 61 }, (_, i) => 1 + i * 0.7);
  // Pauses of 0.07 s add up over 60 cuts, so small rounding errors would show in the last
  // captions.
  const ditas = palavras.map((de) => ({ inicio: de, fim: de + 0.63 }));
  for (const campos of [
    {},
    { velocidade: 2 },
    { velocidade: 1.7, reverso: true },
    { envelopeVelocidade: RAMPA },
  ]) {
    const inteiro = clipe({ entrada: 1, saida: 46, ...campos });
    const corte = cortarEmPedacos(inteiro, ditas)!;
    const fim = tempoNaTimeline(inteiro, inteiro.reverso ? 1 : 46);
    // Starts 0.2 s before the first clip ends, so the two overlap.
    const seguinte = clipe({ inicio: fim - 0.2 });
    const legendas = [...ditas.map((dita) => trechoNaTimeline(inteiro, dita).inicio), seguinte.inicio].map(
      (inicio, i) => normalizarTexto({ texto: String(i), inicio, fim: inicio + 0.3 }),
    );
    const { trilhas } = normalizar({
      trilhas: [{ clipes: [inteiro, seguinte] }, { tipo: 'texto', textos: legendas }],
    });
    const [filme, texto] = trilhas;
    cortarNoFilme({ trilhas }, { trilha: filme!, clipe: filme!.clipes[0]!, trechos: ditas });
    const ficam = texto!.textos.toSorted((a, b) => Number(a.texto) - Number(b.texto));
    const lugares = corte.pedacos.map(({ inicio }) => inicio);
    // Pieces come in playing order, but captions are numbered in file order.
    if (inteiro.reverso) lugares.reverse();
    for (const [i, lugar] of [...lugares, seguinte.inicio + corte.deslocamento].entries())
      assert.ok(Math.abs(ficam[i]!.inicio - lugar) < 0.003, `${JSON.stringify(campos)}, ${i}`);
  }
});

test('beats land where the trimmed clip plays them', () => {
  assert.deepEqual(batidasNaTimeline(clipe({ velocidade: 2 }), [1, 3, 6, 11]), [10.5, 12]);
  assert.deepEqual(batidasNaTimeline(clipe({ reverso: true }), [1, 3, 6, 11]), [14, 17]);
});
