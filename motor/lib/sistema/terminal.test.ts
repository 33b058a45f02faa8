/*
 * Closes a real terminal under a program and checks which signal ends it. `script` provides the
 * terminal and runs a shell in it, which starts the program, passes the hang-up on and writes the
 * exit code to a file that the test waits for.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';

const SO_LINUX = { skip: process.platform !== 'linux' && 'needs the script program of Linux' };

test('a program that ends because its terminal was closed does not crash', SO_LINUX, async (t) => {
  const fim = join(pastaDeTeste(), 'fim-do-terminal');
  const programa = `
    import { suportarFimDoTerminal } from '${new URL('terminal.js', import.meta.url)}';
    suportarFimDoTerminal();
    process.on('SIGHUP', () => process.exit(0));
    setInterval(() => {}, 1000);
    console.log('running');`;
  // A closed terminal tells only the shell, which outlives the program to note its exit code.
  const roteiro = `"$NODE" --input-type=module -e "$PROGRAMA" &
    trap 'kill -HUP $!' HUP
    wait $!; wait $!; echo $? > "$FIM"`;
  const terminal = spawn('script', ['-qfc', roteiro, '/dev/null'], {
    env: { ...process.env, SHELL: '/bin/sh', NODE: process.execPath, PROGRAMA: programa, FIM: fim },
  });
  t.after(() => terminal.kill('SIGKILL'));
  await esperar('the program to run', once(terminal.stdout, 'data'));
  // The terminal goes with `script`; the first `wait` of the shell is cut short by the trap, the
  // second gets the exit code.
  terminal.kill('SIGKILL');
  const codigo = await esperar(
    'the program to end',
    () => existsSync(fim) && readFileSync(fim, 'utf8').trim(),
  );
  // 128 + 9: killed by SIGKILL, although the program's own listener asks for exit code 0.
  assert.equal(codigo, '137');
});
