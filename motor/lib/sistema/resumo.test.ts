/*
 * Writes four files and compares the digests that `versaoDoConteudo` gives them.
 */
import assert from 'node:assert/strict';
import { copyFileSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { versaoDoConteudo } from './resumo.ts';

test('a copy at another time is the same version, and a new recording of the same length another', async () => {
  const [take, copia, nova, curta] = ['take', 'copia', 'nova', 'curta'].map((nome) =>
    join(pastaDeTeste(), nome),
  );
  // Buffer.from keeps each number modulo 256, so step 3 begins with 0, 3, 6 where step 1 begins
  // with 0, 1, 2.
  const bytes = (passo: number, quantos = 3e6) =>
    Buffer.from(Array.from({ length: quantos }, (_, i) => i * passo));
  writeFileSync(take!, bytes(1));
  copyFileSync(take!, copia!);
  utimesSync(copia!, 1, 1);
  writeFileSync(nova!, bytes(3));
  writeFileSync(curta!, bytes(1, 3));
  const versoes = await Promise.all([take!, copia!, nova!, curta!].map(versaoDoConteudo));
  assert.equal(versoes[0], versoes[1]);
  // Three values for four files: the copy shares the take's.
  assert.equal(new Set(versoes).size, 3);
});
