/*
 * Checks how stored cut-out and key-colour records are repaired, and how far a picked colour may
 * reach. The normalizers return null for what is no record, and otherwise a complete one with its
 * numbers held within limits.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CHROMA_INICIAL, chromaAtivo, comCor, normalizarChroma, normalizarRecorte } from './recorte.ts';

test('a cut-out record is repaired and keeps what others wrote into it', () => {
  // The mask 5 becomes empty rather than '5', because the raw value is tested and not the one
  // merged with the defaults. `quadros` isn't among the defaults and passes through.
  assert.deepEqual(
    normalizarRecorte({
      quadros: 9,
      modo: 'constructor',
      mascara: 5,
      inverter: 'sim',
      suavizar: 12,
      expandir: 2.6,
    }),
    { modo: 'pessoa', mascara: '', inverter: true, suavizar: 10, expandir: 3, quadros: 9 },
  );
  // Halves round upwards, so -2.5 gives -2, and -0.2 must end as 0, not -0.
  const casos: [object, object][] = [
    [
      { expandir: -7, suavizar: -1 },
      { expandir: -5, suavizar: 0 },
    ],
    [
      { expandir: -2.5, suavizar: 1.25 },
      { expandir: -2, suavizar: 1.25 },
    ],
    [
      { expandir: -0.2, suavizar: 'x' },
      { expandir: 0, suavizar: 0 },
    ],
  ];
  for (const [bruto, esperado] of casos)
    assert.deepEqual(normalizarRecorte(bruto), { ...normalizarRecorte({}), ...esperado });
  for (const nada of [null, undefined, 'pessoa', 3, []]) assert.equal(normalizarRecorte(nada), null);
});

test('a key colour is repaired; only a softness left out takes the default', () => {
  const padrao = { cor: '#00FF00', similaridade: 0.12, suavidade: 0.08, despill: true };
  // A missing softness is filled from the defaults before the limits apply, while an empty one
  // falls back to 0. Just a literal false turns `despill` off; the text 'não' leaves it on.
  const casos: [object, object][] = [
    [{}, {}],
    [{ cor: '00ff0a' }, { cor: '#00FF0A' }],
    [{ cor: 'verde', similaridade: 0, suavidade: '' }, { suavidade: 0 }],
    [
      { similaridade: 0.7, suavidade: -1, despill: 'não' },
      { similaridade: 0.6, suavidade: 0 },
    ],
    [
      { similaridade: 0.001, suavidade: 2, despill: false },
      { similaridade: 0.01, suavidade: 0.5, despill: false },
    ],
  ];
  for (const [bruto, esperado] of casos)
    assert.deepEqual(normalizarChroma(bruto), { ...padrao, ...esperado }, JSON.stringify(bruto));
  assert.equal(normalizarChroma('#00FF00'), null);
  assert.equal(chromaAtivo({ chroma: normalizarChroma({}) }), true);
  assert.equal(chromaAtivo({ chroma: null }), false);
  assert.equal(chromaAtivo(undefined), false);
});

test('a picked colour keeps grey things, however near it is to grey', () => {
  // Pure green lies 0.378 from grey, enough for 0.27 + 0.05. For #2EA545 it is 0.163, so both
  // shrink by 0.95 * 0.163 / 0.32 = 0.484 and are cut to thousandths. Grey itself has no distance,
  // which leaves the smallest reach and no softness.
  const casos: [cor: string, similaridade: number, suavidade: number][] = [
    ['#00FF00', 0.27, 0.05],
    ['#2EA545', 0.13, 0.024],
    ['#808080', 0.01, 0],
  ];
  for (const [cor, similaridade, suavidade] of casos)
    assert.deepEqual(comCor(CHROMA_INICIAL, cor), { cor, similaridade, suavidade, despill: true });
});
