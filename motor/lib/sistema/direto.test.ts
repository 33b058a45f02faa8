/*
 * Runs small programs in a real Node process, because iniciadoDireto depends on how that process
 * was started.
 */
import assert from 'node:assert/strict';
import { symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { exigirPrograma } from './processo.ts';

test('a program knows that it was started, also by a link or without its ending, and not when imported', async () => {
  const pasta = pastaDeTeste();
  const em = (nome: string): string => join(pasta, nome);
  writeFileSync(
    em('programa.mjs'),
    `import { iniciadoDireto } from ${JSON.stringify(new URL('./direto.js', import.meta.url).href)};
console.log(iniciadoDireto(import.meta.url));`,
  );
  // Here the started file is outro.mjs, so the imported program must answer false.
  writeFileSync(em('outro.mjs'), `import './programa.mjs';`);
  symlinkSync(em('programa.mjs'), em('quobrin'));
  // Started as "modulo", it is found only because Node's resolution tries ".js" as well, and then
  // follows the link to programa.mjs.
  symlinkSync(em('programa.mjs'), em('modulo.js'));
  // In the last case "x" takes the place of the started file but names none.
  const casos = [
    [[em('programa.mjs')], 'true\n'],
    [[em('quobrin')], 'true\n'],
    [[em('modulo')], 'true\n'],
    [[em('outro.mjs')], 'false\n'],
    [['--input-type=module', '-e', `import ${JSON.stringify(em('programa.mjs'))}`, 'x'], 'false\n'],
  ] as const;
  for (const [args, esperado] of casos) {
    assert.equal((await exigirPrograma(process.execPath, args)).stdout, esperado);
  }
});
