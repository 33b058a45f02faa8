/*
 * Runs `gravarAtomico` and `gravarComTrava` on real files in the test folder and checks what the
 * disk holds afterwards: content, mode, leftovers and links. Only the last test replaces a
 * file-system function, to make one rename fail.
 */
import assert from 'node:assert/strict';
import { chmodSync, lstatSync, mkdirSync, readdirSync, readFileSync, statSync, symlinkSync } from 'node:fs';
import fs from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { gravarAtomico, gravarComTrava } from './gravar.ts';

test('a file is written with its folders, and takes the mode of the new version', async () => {
  const pasta = join(pastaDeTeste(), 'novas', 'pastas');
  const arquivo = join(pasta, 'config.json');
  assert.equal(await gravarAtomico(arquivo, '{"é":1}'), arquivo);
  chmodSync(arquivo, 0o644);
  await gravarAtomico(arquivo, new Uint8Array([123, 125]), { mode: 0o600 });
  assert.equal(readFileSync(arquivo, 'utf8'), '{}');
  assert.equal(statSync(arquivo).mode & 0o777, 0o600);
  assert.deepEqual(readdirSync(pasta), ['config.json']);
});

test('of many writes at once the last one called stays', async () => {
  const arquivo = join(pastaDeTeste(), 'corrida.json');
  // Left to themselves, the short ones would be done before the long one.
  await Promise.all(['x'.repeat(5_000_000), '2', '3'].map((versao) => gravarAtomico(arquivo, versao)));
  assert.equal(readFileSync(arquivo, 'utf8'), '3');
});

test('a failed write throws, leaves nothing behind and does not stop the next one', async () => {
  const pasta = join(pastaDeTeste(), 'falha');
  const alvo = join(pasta, 'sou-uma-pasta');
  // A folder with something in it can't be replaced by a rename, so the failure comes after the
  // temporary file has been filled, and that file must be gone again.
  mkdirSync(join(alvo, 'cheia'), { recursive: true });
  await assert.rejects(gravarAtomico(alvo, 'x'), { syscall: 'rename' });
  assert.deepEqual(readdirSync(pasta), ['sou-uma-pasta']);
  await assert.rejects(gravarAtomico(join(pasta, 'a\0b'), 'x'));
  // The queue has to go on after a rejected write.
  await gravarAtomico(join(pasta, 'outro'), 'x');
});

test('a file and a link to it are one record', async () => {
  const [arquivo, elo] = [join(pastaDeTeste(), 'longe', 'a.json'), join(pastaDeTeste(), 'elo.json')];
  await gravarAtomico(arquivo, '');
  symlinkSync(arquivo, elo);
  // Each call builds on what it reads, so a lost update would leave fewer than four letters. Link
  // and file have different queues, as `resolve` doesn't follow links: what keeps these writes
  // apart is the lock on the real path.
  const anexar = (nome: string) => gravarComTrava(nome, () => `${readFileSync(nome, 'utf8')}x`);
  await Promise.all([elo, arquivo, elo, arquivo].map(anexar));
  assert.deepEqual([readFileSync(arquivo, 'utf8'), lstatSync(elo).isSymbolicLink()], ['xxxx', true]);
});

test('a file that another program holds open for a moment is written all the same', async (t) => {
  const arquivo = join(pastaDeTeste(), 'ocupado.json');
  const renomear = t.mock.method(fs, 'rename');
  renomear.mock.mockImplementationOnce(() =>
    Promise.reject(Object.assign(new Error('x'), { code: 'EPERM' })),
  );
  // The mock sits on the default export; modules that import `rename` by name see it only after
  // this call.
  syncBuiltinESMExports();
  await gravarAtomico(arquivo, 'novo');
  assert.deepEqual([readFileSync(arquivo, 'utf8'), renomear.mock.callCount()], ['novo', 2]);
});
