/*
 * Holds the curve tables of QCURVA against FFmpeg's own output and against values worked out by
 * hand. The first test runs the real filter through exec, so it needs an FFmpeg that can be
 * started; the others work on strings and numbers alone. Together they follow a curve from its
 * string to its points, and on to the spline, the table and the texture.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { exec } from '../motor/lib/programas/ff.ts';
import { QCURVA } from './curvas.ts';

test("a curve's table is the one that FFmpeg's filter makes of the same string", async () => {
  const curvas = [
    '0/0 0.5/0.75 1/1',
    '0/0 0.25/0.15 0.75/0.85 1/1',
    '0/0 0.482/0.02 0.501/0.98 1/1',
    '0/1 0.1/0.2 0.37/0.9 0.55/0.1 0.8/0.6 1/0',
    '0.2/0.3 0.7/0.6',
    '0.5/0.4',
  ];
  // Each pixel's level is its own x, so a row of 256 pixels holds every input level once, in
  // order.
  const rampa = 'color=s=256x2,format=gbrp,geq=r=X:g=X:b=X';
  const linhas = curvas.map((curva, i) => `${rampa},curves=r='${curva}',extractplanes=r[c${i}]`);
  const grafo = `${linhas.join(';')};${curvas.map((_, i) => `[c${i}]`).join('')}vstack=${curvas.length}`;
  const args = ['-v', 'error', '-filter_complex', grafo];
  const niveis = await exec([...args, '-frames:v', '1', '-f', 'rawvideo', '-'], { encoding: 'buffer' });
  for (const [i, curva] of curvas.entries()) {
    // One curve's picture is 256 by 2 bytes, and vstack puts them one below the other. Curve i
    // therefore starts at byte i * 512, and its first row is enough.
    const desvios = [...QCURVA.tabela(curva)].map((nivel, x) => Math.abs(nivel - niveis[i * 512 + x]!));
    assert.ok(Math.max(...desvios) <= 1, `${curva}: ${desvios}`);
  }
});

test('the page shows what points a damaged string holds, and makes a table of them as the render would', () => {
  const lidos = (texto: string): number[] => QCURVA.ler(texto).flatMap(({ x, y }) => [x, y]);
  // A third part is ignored, a missing y counts as 0, and pieces without two numbers are dropped.
  // The points come out sorted by x.
  assert.deepEqual(lidos('abc 1/1.5/9 0.5/x 0.7 0.5/'), [0.5, 0, 1, 1.5]);
  // Coordinates are held within 0 and 1, and of two points at x 0.5 the first one counts.
  assert.deepEqual(QCURVA.tabela('-1/0 0.5/0.2 0.5/0.9 1/7'), QCURVA.tabela('0/0 0.5/0.2 1/1'));
});

test('the spline passes through its points and stays flat beyond them', () => {
  const curva = QCURVA.spline(QCURVA.ler('0/0 0.5/0.75 1/1'));
  // The slopes 1.5 and 0.5 give a second derivative of -3 at the middle point. At 0.25 that makes
  // 1.75 * 0.25 - 0.25³ = 0.421875.
  assert.deepEqual([-1, 0.25, 0.5, 2].map(curva), [0, 0.421875, 0.75, 1]);
});

test('the texture holds red, green, blue and master level by level, and is none without a curve', () => {
  assert.equal(QCURVA.textura({ curvaM: '' }), null);
  const texels = QCURVA.textura({ curvaG: '0.5/1', curvaM: '0.5/0' });
  // Bytes 40 to 43 are level 10. Red and blue have no curve and stay 10, while a single point
  // makes a flat table: 255 for green, 0 for master.
  assert.deepEqual([...(texels?.subarray(40, 44) ?? [])], [10, 255, 10, 0]);
});
