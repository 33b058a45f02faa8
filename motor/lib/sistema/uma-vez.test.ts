/*
 * Runs `feitoUmaVez` in real folders and looks at what is left there afterwards. The cases cover
 * shared and repeated requests, leftovers of dead processes, an exit in the middle of the work, a
 * temporary file that can't be deleted at first, and a rival that finishes sooner.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import fs, { writeFile } from 'node:fs/promises';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { exigirPrograma } from './processo.ts';
import { feitoUmaVez } from './uma-vez.ts';

/**
 * 32 hex digits, within the 20 to 40 that `abandonado` asks for.
 */
const CHAVE = '0123abcd'.repeat(4);

test('what was never finished is made anew, and half files of engines that are gone disappear', async () => {
  const pasta = join(pastaDeTeste(), 'cache');
  mkdirSync(pasta);
  const daPessoa = 'férias.999999999-1.parcial.mp4';
  // Stays, as its process, this one, is running; the person's file stays for want of a digest.
  const emObras = `${CHAVE}.${process.pid}-99.parcial.mp4`;
  for (const nome of [daPessoa, emObras, `${CHAVE}.999999999-1.parcial.mp4`])
    writeFileSync(join(pasta, nome), 'x');
  // As a power cut leaves it: the name without the content.
  writeFileSync(join(pasta, `${CHAVE}.jpg`), '');
  let vezes = 0;
  const pedir = () =>
    feitoUmaVez(join(pasta, `${CHAVE}.jpg`), (provisorio) => {
      vezes += 1;
      return writeFile(provisorio, 'foto');
    });
  // These two share one run through `emComum`; the third request finds a file with content, so
  // `vezes` stays 1.
  await Promise.all([pedir(), pedir()]);
  await pedir();
  assert.equal(vezes, 1);
  assert.deepEqual(readdirSync(pasta).sort(), [emObras, `${CHAVE}.jpg`, daPessoa].sort());
});

test('an engine that ends takes along what it has begun', async () => {
  const pasta = join(pastaDeTeste(), 'fim');
  const programa = `
    import { writeFileSync } from 'node:fs';
    import { feitoUmaVez } from '${new URL('uma-vez.js', import.meta.url).href}';
    await feitoUmaVez(${JSON.stringify(join(pasta, `${CHAVE}.env`))}, async (provisorio) => {
      writeFileSync(provisorio, 'half');
      process.exit();
    });`;
  // `process.exit` skips the `finally` of `porInteiro`; only the synchronous 'exit' listener can
  // still delete the file.
  await exigirPrograma(process.execPath, ['--input-type=module', '-e', programa]);
  assert.deepEqual(readdirSync(pasta), []);
});

test('a file is done when its passing name can not be removed yet, and that goes later', async (t) => {
  const pasta = join(pastaDeTeste(), 'presa');
  const { mock } = t.mock.method(fs, 'rm');
  mock.mockImplementationOnce(() => Promise.reject(Object.assign(new Error('open'), { code: 'EBUSY' })));
  // Carries the mocked `rm` into the named import that uma-vez.ts uses.
  syncBuiltinESMExports();
  t.after(() => {
    t.mock.restoreAll();
    syncBuiltinESMExports();
  });
  await feitoUmaVez(join(pasta, `${CHAVE}.mp4`), (provisorio) => writeFile(provisorio, 'x'));
  await esperar('the passing name to go', () => readdirSync(pasta).length === 1);
  assert.deepEqual(readdirSync(pasta), [`${CHAVE}.mp4`]);
});

test('a file that another engine has made meanwhile stays: a film may be reading it', async () => {
  const arquivo = join(pastaDeTeste(), `${CHAVE}.png`);
  await feitoUmaVez(arquivo, async (provisorio) => {
    // The rival's file appears after the check for a finished one, so `tomarNome` finds the name
    // taken.
    await writeFile(arquivo, 'theirs');
    await writeFile(provisorio, 'ours');
  });
  assert.equal(readFileSync(arquivo, 'utf8'), 'theirs');
});
