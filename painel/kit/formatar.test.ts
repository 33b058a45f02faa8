/*
 * Checks the display formatters against exact strings, with inputs chosen at their rounding and
 * unit boundaries.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fmtSeg, mb, mmss, nomeDoArquivo, tamanho } from './formatar.ts';

test('times, sizes and file names read as people expect them', () => {
  // Minutes never roll over into hours, so 3600 s reads as 60 minutes.
  assert.deepEqual([0, 75.5, 59.996, 3600].map(mmss), ['00:00.00', '01:15.50', '01:00.00', '60:00.00']);
  assert.deepEqual([0, 12.54, 80, 119.6].map(fmtSeg), ['0 s', '12.5 s', '1:20', '2:00']);
  assert.equal(mb(1_572_864), '1.5 MB');
  assert.deepEqual(
    [0, 5.4, 1023, 1024, 1536].map((megas) => tamanho(megas * 2 ** 20)),
    ['0 MB', '5 MB', '1023 MB', '1,00 GB', '1,50 GB'],
  );
  // An empty path has no parts, so its name is empty.
  assert.deepEqual(['/a/b.mp4', 'C:\\a\\b c.mp4', ''].map(nomeDoArquivo), ['b.mp4', 'b c.mp4', '']);
});
