/*
 * Runs the real watchdog against small generated test files, since a deadline that kills its own
 * process can't be tried inside this one. Each case becomes a `caso.mjs` in a fresh folder, which
 * calls `vigiar` before it declares its test. A separate `node --test` then runs it, and the exit
 * status and the report are judged from outside.
 */
import assert from 'node:assert/strict';
import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';

/**
 * An absolute address, because the generated file lies in a temporary folder from which a relative
 * import would not find the watchdog.
 */
const VIGIA = new URL('../../ferramentas/vigia.mjs', import.meta.url).href;
/** A program that outlives the test's deadline and holds the output for which the runner waits. */
const FILHO = `spawn(process.execPath, ['-e', 'setTimeout(() => {}, 90_000)'], { stdio: 'inherit', detached: true })`;

/**
 * `prazos` shortens just the deadline under test; the others keep their minutes, so they can't
 * fire first. 1500 ms is reported as "1.5 s".
 */
const CASOS = [
  {
    nome: 'an endless loop that is deaf to signals',
    prazos: { noTeste: 1500 },
    codigo: `process.on('SIGTERM', () => {}); test('fora', (t) => t.test('gira', () => { for (;;); }));`,
    relato: /caso\.mjs ficou 1\.5 s parado em "fora", "gira"\n$/,
  },
  {
    nome: 'a file that a child keeps alive',
    prazos: { depois: 300 },
    codigo: `test('pula', (t) => { ${FILHO}; t.skip(); });`,
    relato: /parado depois de "pula"/,
  },
  {
    nome: 'a file that passes and leaves a child behind',
    prazos: {},
    codigo: `test('passa', () => ${FILHO}.unref());`,
    relato: null,
  },
];

for (const { nome, prazos, codigo, relato } of CASOS)
  test(`the run ends after ${nome}`, async () => {
    const pasta = await mkdtemp(join(tmpdir(), 'vigia-'));
    const [caso, anotado] = [join(pasta, 'caso.mjs'), join(pasta, 'relato')];
    await writeFile(
      caso,
      `import { spawn } from 'node:child_process';
       import { test } from 'node:test';
       import { vigiar } from ${JSON.stringify(VIGIA)};
       vigiar(${JSON.stringify(anotado)}, ${JSON.stringify(prazos)});
       ${codigo}`,
    );
    // With this variable the runner would take itself for a test file and run nothing.
    const env = { ...process.env, NODE_TEST_CONTEXT: undefined };
    // 45 s is less than the 90 s for which the child would hold the output, so waiting for the
    // child fails the case.
    const fim = await rodarPrograma(process.execPath, ['--test', caso], { env, timeout: 45_000 });
    assert.equal(fim.error, null);
    assert.equal(fim.status, relato ? 1 : 0);
    // Read only where a report is expected: the watchdog creates the file when a deadline passes,
    // not before.
    if (relato) assert.match(await readFile(anotado, 'utf8'), relato);
  });
