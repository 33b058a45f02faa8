import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import {
  filtroChroma,
  filtroDespill,
  normalizarChroma,
  normalizarRecorte,
  recorteAtivo,
  refinamentos,
} from './recorte.ts';

test('a mask is refined in proportion to the picture', () => {
  const casos: [object, number | undefined, string[]][] = [
    [{}, undefined, []],
    [
      { expandir: 2, suavizar: 3 },
      1080,
      ['dilation', 'dilation', 'dilation', 'dilation', 'gblur=sigma=3.00'],
    ],
    [{ expandir: -1, suavizar: 3 }, 2160, ['erosion', 'erosion', 'erosion', 'erosion', 'gblur=sigma=6.00']],
    [{ expandir: 1, inverter: true }, 720, ['dilation', 'negate']],
  ];
  for (const [recorte, lado, esperado] of casos)
    assert.deepEqual(refinamentos(normalizarRecorte(recorte), lado), esperado, JSON.stringify(recorte));
  assert.deepEqual(refinamentos(null), []);
});

test('a key colour becomes a grey key, and its shine goes when it is green or blue', () => {
  const chroma = normalizarChroma({});
  assert.equal(
    chroma && filtroChroma(chroma),
    'format=yuva444p,chromakey=color=0x00FF00:similarity=0.120:blend=0.080,alphaextract',
  );
  const casos: [object, string | null][] = [
    [{ cor: '#00FF00' }, 'despill=type=green'],
    [{ cor: '#0000FF' }, 'despill=type=blue'],
    [{ cor: '#FF0000' }, null],
    [{ cor: '#00FFFF' }, null],
    [{ despill: false }, null],
  ];
  for (const [bruto, esperado] of casos)
    assert.equal(filtroDespill(normalizarChroma(bruto)), esperado, JSON.stringify(bruto));
  assert.equal(filtroDespill(null), null);
});

test('a mask made on another computer is not active here', () => {
  const com = (mascara: string) => recorteAtivo({ recorte: normalizarRecorte({ mascara }) });
  assert.equal(com(fileURLToPath(import.meta.url)), true);
  assert.equal(com('/outro/computador/mascara.mkv'), false);
  assert.equal(com(''), false);
  assert.equal(com('/dev/null'), false);
  assert.equal(recorteAtivo({ recorte: null }), false);
});
