/*
 * Pins the filter text that one strength yields, then what happens at its limits and when options
 * are left out, and lastly runs the presets through FFmpeg itself. The string checks catch a
 * changed number; the run catches an option that FFmpeg refuses.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { exec } from '../programas/ff.ts';
import { cadeia, filtro, MODELOS } from './limpar-ia.ts';

test('one strength sets all five filters', () => {
  assert.equal(
    filtro(0.55),
    'deblock=filter=strong:block=8:alpha=0.095:beta=0.0685:gamma=0.063:delta=0.063,' +
      'deband=1thr=0.0318:2thr=0.0318:3thr=0.0318:4thr=0.0318:range=18:blur=1:coupling=0,' +
      'chromanr=thres=30:sizew=5:sizeh=5,cas=strength=0.212,noise=alls=5:allf=t:all_seed=20260821',
  );
  // At 0.5 the deblocking is still weak, since strong needs more than 0.5, and thres is 12 + 33 ×
  // 0.5 = 28.5, rounded to 29. A strength of 3 gives the row of 1, being clamped.
  const casos: [number, string][] = [
    [0.002, 'weak 0.0402 0.0301 0.0301 0.0301 0.0121 10 12 0.0805 2'],
    [0.35, 'weak 0.075 0.0545 0.051 0.051 0.0246 15 24 0.164 4'],
    [0.5, 'weak 0.09 0.065 0.06 0.06 0.03 17 29 0.2 5'],
    [0.8, 'strong 0.12 0.086 0.078 0.078 0.0408 21 38 0.272 6'],
    [1, 'strong 0.14 0.1 0.09 0.09 0.048 24 45 0.32 7'],
    [3, 'strong 0.14 0.1 0.09 0.09 0.048 24 45 0.32 7'],
  ];
  const variaveis = /(?:filter|alpha|beta|gamma|delta|1thr|range|thres|strength|alls)=([^:,]+)/g;
  for (const [forca, esperado] of casos) {
    const valores = [...filtro(forca).matchAll(variaveis)].map(([, valor]) => valor);
    assert.equal(valores.join(' '), esperado, String(forca));
  }
});

test('no strength, no filter; sharpening and grain can be left out', () => {
  // 0.001 itself is still off, and text is not converted.
  for (const forca of [0, 0.001, -1, '0.5', null, Number.NaN]) assert.deepEqual(cadeia(forca), []);
  assert.equal(cadeia(0.5, { nitidez: false, grao: false }).length, 3);
  assert.equal(cadeia(0.5, { nitidez: true }).length, 5);
});

test('ffmpeg takes the chain of every preset', async () => {
  const saidas = Object.values(MODELOS).flatMap(({ forca }) => ['-vf', filtro(forca), '-f', 'null', '-']);
  await exec(['-v', 'error', '-f', 'lavfi', '-i', 'testsrc2=s=64x64:r=5:d=0.4,format=yuv420p', ...saidas]);
});
