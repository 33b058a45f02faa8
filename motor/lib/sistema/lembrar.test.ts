/*
 * Counts the reads behind `enquantoIgual`, under a `Date` that stands still, to tell answers from
 * memory from fresh ones.
 */
import assert from 'node:assert/strict';
import { readFile, utimes, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { enquantoIgual } from './lembrar.ts';

test('a file is read again only when it may have changed', async (t) => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const arquivo = join(pastaDeTeste(), 'lembrado.txt');
  const ontem = new Date(Date.now() - 86_400_000);
  let lidas = 0;
  const ler = enquantoIgual((caminho) => {
    lidas++;
    return readFile(caminho, 'utf8');
  }, 'nada');
  assert.equal(await ler(arquivo), 'nada');
  await writeFile(arquivo, 'um');
  // A day is far beyond `RECENTE`, so the first answer is kept and the second call reads nothing.
  await utimes(arquivo, ontem, ontem);
  assert.deepEqual([await ler(arquivo), await ler(arquivo), lidas], ['um', 'um', 1]);

  // Written twice within one tick of the disk's clock, it looks the same.
  const agora = new Date();
  // Both texts have two bytes and the same time, so only the file's age of 0 ms prevents a stale
  // `ab`.
  for (const texto of ['ab', 'cd']) {
    await writeFile(arquivo, texto);
    await utimes(arquivo, agora, agora);
    assert.equal(await ler(arquivo), texto);
  }
});
