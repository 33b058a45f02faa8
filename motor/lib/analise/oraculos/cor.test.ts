/*
 * Checks the comparison of colour levels, first with given means and then with small films of
 * known levels. The films are uncompressed, so the levels that were drawn can be expected back
 * exactly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { midia, som } from '../../../../testes/midia.ts';
import { julgarCor, lumaCroma } from './cor.ts';

test('one level of difference passes, and a failure names the worst channel', () => {
  const alvo = { y: 120, u: 128, v: 128 };
  assert.equal(julgarCor({ ...alvo, y: 121 }, alvo, 1).mensagem, 'luma +1 · U +0 · V +0 níveis (limite 1)');
  // The differences are +0.4, -1.5 and +0.1, so U is the worst, although its sign is negative.
  const { ok, mensagem } = julgarCor({ y: 120.4, u: 126.5, v: 128.1 }, alvo, 1);
  assert.equal(ok, false);
  assert.match(mensagem, /^croma U mudou -1,5 níveis no round-trip \(limite 1\)/);
});

test('exactly the first twelve frames are compared', async () => {
  const filme = (luma: string) =>
    midia('niveis.y4m', [
      '-f',
      'lavfi',
      '-i',
      `nullsrc=s=16x16:d=1,format=yuv420p,geq=lum='${luma}':cb=110:cr=140`,
    ]);
  // The second film turns bright at its thirteenth frame; counting that one too would lift the
  // mean to (12 * 100 + 230) / 13 = 110.
  const [referencia, arquivo] = await Promise.all([filme('100'), filme('if(lt(N,12),100,230)')]);
  const { ok, medida } = await lumaCroma(arquivo, { referencia });
  assert.deepEqual([ok, medida?.medido], [true, { y: 100, u: 110, v: 140 }]);

  const esperado = { y: 90, u: 110, v: 140 };
  // The given levels win over the reference: 100 - 90 is +10, where the reference would give 0.
  assert.match((await lumaCroma(arquivo, { referencia, esperado })).mensagem, /^luma mudou \+10 /);
  await assert.rejects(lumaCroma(arquivo, { referencia: 'falta.mp4', esperado }), /não existe: falta\.mp4/);
  await assert.rejects(lumaCroma(arquivo), /passe `referencia`/);
  await assert.rejects(lumaCroma(await som(), { esperado }), /não tem vídeo legível/);
});
