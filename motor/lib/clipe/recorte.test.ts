/*
 * Checks the filter text made from a mask's settings or a key colour, and whether a mask counts as
 * present. Settings pass through the normalizing functions first, so a case names just what it
 * changes. One test runs the despill filter in FFmpeg and reads the pixels back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { exec } from '../programas/ff.ts';
import {
  filtroChroma,
  filtroDespill,
  normalizarChroma,
  normalizarRecorte,
  recorteAtivo,
  refinamentos,
} from './recorte.ts';

test('a mask is refined in proportion to the picture', () => {
  // Passes are `expandir` times the side over 540, rounded and at least 1: -1 at 2160 gives 4
  // erosions, and 1 at 720 gives round(1.33) = 1 dilation. The blur scales without steps, 3 × 2160
  // / 1080 = 6.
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

test('a key colour becomes a grey key, and its shine goes when it is green or blue', async () => {
  const chroma = normalizarChroma({});
  assert.equal(
    chroma && filtroChroma(chroma),
    'format=yuva444p,chromakey=color=0x00FF00:similarity=0.120:blend=0.080,alphaextract',
  );
  const casos: [object, RegExp][] = [
    [{ cor: '#00FF00' }, /^lut3d=.*reflexo-1/],
    [{ cor: '#0000FF' }, /^lut3d=.*reflexo-2/],
    [{ cor: '#FF0000' }, /^null$/],
    [{ cor: '#00FFFF' }, /^null$/],
    [{ despill: false }, /^null$/],
  ];
  // The template turns a null filter into the text `null`, so one pattern can check either
  // outcome.
  for (const [bruto, esperado] of casos)
    assert.match(`${await filtroDespill(normalizarChroma(bruto))}`, esperado, JSON.stringify(bruto));
  assert.equal(await filtroDespill(null), null);
});

test('a green key takes the green shine off, and leaves gold and orange as they are', async () => {
  const cores = ['40C040', 'E0B040', 'F08020', '10A090', '909090', '8050C0'];
  const filtro = await filtroDespill(normalizarChroma({}));
  const entradas = cores.flatMap((cor) => ['-f', 'lavfi', '-i', `color=0x${cor}:s=2x2:d=0.04,format=gbrp`]);
  const juntas = `${cores.map((_, i) => `[${i}]`).join('')}hstack=${cores.length},${filtro}`;
  const saida = ['-frames:v', '1', '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-'];
  const rgb = await exec(['-v', 'error', ...entradas, '-filter_complex', juntas, ...saida], {
    encoding: 'buffer',
  });
  // The sources stand side by side, 2 pixels or 6 bytes each in the first row.
  const vistas = cores.map((_, i) => rgb.toString('hex', i * 6, i * 6 + 3).toUpperCase());
  // Green is capped at the larger of red and blue: 40C040 falls to 404040 and 10A090 to 109090,
  // while E0B040 keeps its B0, which is below E0.
  assert.deepEqual(vistas, ['404040', ...cores.slice(1, 3), '109090', ...cores.slice(4)]);
});

test('a mask made on another computer is not active here', () => {
  const com = (mascara: string) => recorteAtivo({ recorte: normalizarRecorte({ mascara }) });
  assert.equal(com(fileURLToPath(import.meta.url)), true);
  assert.equal(com('/outro/computador/mascara.mkv'), false);
  assert.equal(com(''), false);
  // It exists on many systems but is no regular file, so existence alone isn't enough.
  assert.equal(com('/dev/null'), false);
  assert.equal(recorteAtivo({ recorte: null }), false);
});
