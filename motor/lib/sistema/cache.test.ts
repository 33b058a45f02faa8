/*
 * Checks the folder behind arquivoDeCache: a foreign file of the same name in the shared temporary
 * folder is not taken for the table, and only the owner has rights on the folder used.
 */
import assert from 'node:assert/strict';
import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { arquivoDeCache } from './cache.ts';

test('a table is made where no other account can look, or lay one of its own before', async (t) => {
  if (process.platform === 'win32') return t.skip('Windows has no permission bits');
  writeFileSync(join(tmpdir(), 'qb-tabela.cube'), 'of another account');
  const arquivo = await arquivoDeCache('qb-tabela.cube', () => 'ours');
  assert.equal(readFileSync(arquivo, 'utf8'), 'ours');
  // The mask drops the bits for the file's type.
  assert.equal(statSync(dirname(arquivo)).mode & 0o777, 0o700);
});
