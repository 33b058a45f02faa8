/*
 * Starts `buscarWhisper` twice on each throwaway tree, with a small shell script as the installer,
 * and compares what that script noted and what the terminal was told. The mocked `console.log` is
 * shared by the cases, so its calls are cleared before each.
 */
import assert from 'node:assert/strict';
import { mkdir, mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { MAQUINA } from '../../motor/lib/sistema/plataforma.ts';
import { esperar } from '../../testes/esperar.ts';
import { buscarWhisper } from './whisper.ts';

test('a missing whisper-cli is fetched once, and the terminal says how that ended', async (t) => {
  const log = t.mock.method(console, 'log', () => {});
  const casos = [
    { presente: true, codigo: 0, chamadas: '', dito: /^$/ },
    { presente: false, codigo: 0, chamadas: 'whisper\n', dito: /^\nInstalando.*\n.*está instalado\.$/ },
    { presente: false, codigo: 1, chamadas: 'whisper\n', dito: /^\nInstalando.*\nNão consegui.*whisper$/ },
  ];
  for (const { presente, codigo, chamadas, dito } of casos) {
    const raiz = await mkdtemp(join(tmpdir(), 'raiz-'));
    const bin = join(raiz, 'ferramentas', 'bin');
    await mkdir(bin, { recursive: true });
    // Appends its arguments, so a second run would show as a second `whisper` line.
    await writeFile(join(bin, '..', 'instalar-neural.sh'), `echo "$@" >> "${raiz}/chamadas"; exit ${codigo}`);
    // One that can't be run hides any that the machine has.
    await writeFile(join(bin, 'whisper-cli'), '#!/bin/sh', { mode: presente ? 0o755 : 0o644 });
    log.mock.resetCalls();
    // After the first try its log file exists, and opening it with `wx` fails, so the second start
    // returns silently even where the install ended with 1.
    for (const vez of ['first', 'second'])
      await esperar(`the ${vez} start`, buscarWhisper({ ...MAQUINA, raiz }));
    assert.equal(await readFile(join(raiz, 'chamadas'), 'utf8').catch(() => ''), chamadas);
    assert.match(log.mock.calls.map((chamada) => chamada.arguments[0]).join('\n'), dito);
  }
});
