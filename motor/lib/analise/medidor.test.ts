/*
 * Checks, without running ffmpeg, how a meter's report becomes numbers and how those numbers
 * become a verdict and a warning.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { julgar, lerResumo } from './medidor.ts';

const RELATORIO = `
[Parsed_ebur128_0 @ 0x55] t: 0.1 TARGET:-23 LUFS M:-120.7 S:-120.7 I: -70.0 LUFS LRA: 0.0 LU FTPK: -9.0 dBFS
[Parsed_ebur128_0 @ 0x55] Summary:

  Integrated loudness:
    I:         -17.4 LUFS
    Threshold: -27.6 LUFS

  Loudness range:
    LRA:         3.2 LU
    Threshold: -37.5 LUFS
    LRA low:   -19.0 LUFS
    LRA high:  -15.8 LUFS

  True peak:
    Peak:       -0.3 dBFS
`;

test('only the last word of the meter counts', () => {
  const nada = { lufs: null, faixa: null, picoReal: null, limiar: null };
  assert.deepEqual(lerResumo(RELATORIO), { lufs: -17.4, faixa: 3.2, picoReal: -0.3, limiar: -27.6 });
  // Silence has a peak of minus infinity, which is read as a number and then turned into null.
  assert.deepEqual(lerResumo(RELATORIO.replace('-0.3 dBFS', '-inf dBFS')).picoReal, null);
  // Without the heading, the -70.0 of the progress line must not pass for a result.
  assert.deepEqual(lerResumo(RELATORIO.replace('Summary:', '')), nada);
});

test('a file is told how far it is from what the networks play', () => {
  // The first row implies a target of -14 LUFS: -14 + 17.4 = 3.4. Less than 1 dB away is fine, and
  // a peak of exactly -1 gives no warning.
  const casos: [lufs: number | null, pico: number | null, ...(string | number | undefined)[]][] = [
    [-17.4, -1, 3.4, '3.4 dB baixo demais — o vídeo vai soar tímido no feed', undefined],
    [-13.5, -0.3, -0.5, 'no ponto', 'pico em -0.3 dBFS: acima de −1 a conversão para AAC distorce'],
    [-9, null, -5, '5 dB alto demais — a plataforma vai abaixar', undefined],
    [null, null, undefined, undefined, undefined],
  ];
  for (const [lufs, picoReal, ...esperado] of casos) {
    const { ajuste, veredito, aviso } = julgar({ lufs, picoReal, faixa: null, limiar: null });
    assert.deepEqual([ajuste, veredito, aviso], esperado);
  }
});
