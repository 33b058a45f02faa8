/*
 * Holds the caption effects to exact text and to numbers. The first tests compare the built
 * expressions and margins with literals. The last one lets ffmpeg evaluate the same expressions as
 * sound samples and compares them with `formula`, so the preview cannot drift from the render.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { formula } from '../../../comum/expressao.ts';
import { EB, EOC } from '../../../comum/legendas.ts';
import { exec } from '../programas/ff.ts';
import { expressoes, GRAUS_MAX, SFX, tamanhoComFolga } from './sfx-legenda.ts';

const CARTELA = { px: 240, py: 1500, CL: 600, CA: 120, de: 1.5 };

test('an effect moves the image from its rest on the clock that each filter has', () => {
  // Before 1.5 s the `max` gives 0, so the sine is 0 and y stays at 1500.
  assert.deepEqual(expressoes('pulo', CARTELA), {
    x: '240',
    y: '1500+(-120*0.30*exp(-7*max(0,(t-1.500)))*abs(sin(max(0,(t-1.500))*17)))',
    giro: null,
    zoom: null,
  });
  assert.equal(expressoes('balanco', CARTELA).giro, '9*exp(-4*t)*sin(t*13)');
  assert.equal(expressoes('soco', CARTELA).zoom, '1+0.45*exp(-13*t)');
  // Plain objects inherit `constructor`, so a careless lookup would find an effect there.
  for (const parado of ['nenhum', 'constructor']) {
    assert.deepEqual(expressoes(parado, CARTELA), { x: '240', y: '1500', giro: null, zoom: null });
  }
});

test('turning images get the margin that their corners need, on each side by itself', () => {
  const folgas = ['balanco', 'pendulo'].map((id) => tamanhoComFolga(GRAUS_MAX.get(id) ?? 0, 600, 120));
  assert.deepEqual(folgas, [
    { L: 624, A: 216 },
    { L: 624, A: 256 },
  ]);
  assert.deepEqual(tamanhoComFolga(9, 601, 121), { L: 624, A: 218 });
});

test('the preview computes the movements that ffmpeg makes', async () => {
  // Starting at 0.1 s puts samples both before and after the word's start into the half second.
  const textos = [
    ...Object.keys(SFX).flatMap((id) => Object.values(expressoes(id, { ...CARTELA, de: 0.1 }))),
    `${EB('t/0.3')}`,
    `${EOC('t/0.3')}`,
    'mod(t*7,2)*-2+between(t,0.2,0.3)',
  ].filter((texto) => texto !== null);
  const [taxa, quantos] = [40, 20];
  const fonte = `aevalsrc=exprs='${textos.join('|')}':s=${taxa}:d=${quantos / taxa}`;
  const bytes = await exec(['-v', 'error', '-f', 'lavfi', '-i', fonte, '-f', 'f64le', '-'], {
    encoding: 'buffer',
  });
  assert.equal(bytes.length, textos.length * quantos * 8);
  for (const [i, texto] of textos.entries()) {
    const valor = formula(texto);
    for (let n = 0; n < quantos; n++) {
      // Each expression is one channel and the channels are interleaved, with 8 bytes to a double.
      const doFFmpeg = bytes.readDoubleLE((n * textos.length + i) * 8);
      const t = n / taxa;
      assert.ok(Math.abs(valor({ t }) - doFFmpeg) < 1e-6, `${texto} at ${t}: ${valor({ t })}, ${doFFmpeg}`);
    }
  }
});
