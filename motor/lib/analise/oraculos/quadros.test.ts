/*
 * Checks the count of black and repeated frames on arrays made in memory, which hit the limit
 * exactly, and on a film drawn by ffmpeg, which also exercises the reading.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { midia, som } from '../../../../testes/midia.ts';
import { julgarQuadros, quadrosUnicos } from './quadros.ts';

test('a conversion may repeat the frames that it needs, and one more', () => {
  // Frames 0 to `repetidos` are equal, which makes exactly that many repeats; later ones alternate
  // between 20 and 21, just above black.
  const filme = (repetidos: number) =>
    Array.from({ length: 300 }, (_, i) => Uint8Array.of(20 + (Math.max(i, repetidos) % 2)));
  // 300 × (1 − 25/30) = 50 needed repeats, plus one spare, allow 51.
  const casos: [repetidos: number, fpsFonte: number, fps: number, ok: boolean][] = [
    [51, 25, 30, true],
    [52, 25, 30, false],
    [1, 30, 25, true],
    [2, 30, 25, false],
  ];
  for (const [repetidos, fpsFonte, fps, ok] of casos)
    assert.equal(julgarQuadros(filme(repetidos), fps, { fpsFonte }).ok, ok, `${repetidos} at ${fps}`);
});

test('a clip that ends before its film shows as black frames', async () => {
  // Frames 8 and 9 are black, so black starts at 8/10 = 0.8 s and frame 9 repeats frame 8.
  const fonte = "nullsrc=s=32x32:r=10:d=1,format=yuv420p,geq=lum='if(lt(N,8),60+9*N,16)':cb=128:cr=128";
  const arquivo = await midia('curto.y4m', ['-f', 'lavfi', '-i', fonte]);
  const { mensagem, medida } = await quadrosUnicos(arquivo);
  assert.match(mensagem, /^2 quadro\(s\) PRETO\(S\) a partir de 0,8 s/);
  assert.deepEqual(medida, { quadros: 10, fps: 10, pretos: 2, repetidos: 1, repetidosEsperados: 0 });
  const { ok, alvo } = await quadrosUnicos(arquivo, { pretoEsperado: true });
  assert.deepEqual([ok, alvo], [true, { pretos: null, repetidos: 1 }]);
  assert.equal((await quadrosUnicos(await som())).mensagem, 'o arquivo não tem vídeo');
});
