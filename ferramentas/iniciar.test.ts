/*
 * Runs the built starter as a child process, with small scripts first on the PATH that note the
 * address they are told to open. Once the starter has printed its address, the engine must answer
 * there. A signal then ends what was spawned, and the engine must stop answering too.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { esperar } from '../testes/esperar.ts';

// npm runs its script in a shell, and both end when a signal reaches npm alone.
const EM_CASCA = ['sh', '-c', '"$0" "$@"; exit $?'];

// SIGKILL hits the shell alone, which can't pass it on, yet the engine must still end. Node
// reports null as the exit code of a process that a signal ended.
for (const [pedido, fragmento, casca, sinal, codigo] of [
  ['--projeto=aula', 'modo=estudio&projeto=aula', [], 'SIGINT', 0],
  ['', 'inicio=1', EM_CASCA, 'SIGKILL', null],
] as const)
  test(`without a window Quobrin opens in the browser at #${fragmento}, and its engine ends with what started it`, async () => {
    // In place of the system's programs that open an address.
    const pasta = await mkdtemp(join(tmpdir(), 'navegador-'));
    for (const nome of ['xdg-open', 'open'])
      await writeFile(join(pasta, nome), `#!/bin/sh\nprintf %s "$1" > "${pasta}/aberto"`, { mode: 0o755 });
    // The start would install it on a machine that has none.
    await writeFile(join(pasta, 'whisper-cli'), '#!/bin/sh', { mode: 0o755 });
    const programa = fileURLToPath(new URL('iniciar.js', import.meta.url));
    const [comando, ...args] = [...casca, process.execPath, programa, '--porta=0', pedido];
    const iniciar = spawn(comando!, args, {
      env: {
        ...process.env,
        PATH: pasta + delimiter + process.env.PATH,
        npm_lifecycle_event: 'start',
      },
    });
    // Listened for before the signal is sent, so that the exit can't be missed.
    const fim = once(iniciar, 'exit');
    let dito = '';
    iniciar.stdout.on('data', (parte) => {
      dito += parte;
    });
    // Output may arrive cut in the middle of the port, so a match counts only once something other
    // than a digit follows.
    const [endereco] = await esperar('the address to be printed', () =>
      /http:\/\/127\.0\.0\.1:\d+(?=\D)/.exec(dito),
    );
    const pastas = `${endereco}/api/pastas`;
    assert.equal((await fetch(pastas, { headers: { 'X-Quobrin': '1' } })).status, 200);
    const aberto = await esperar('the browser to be opened', () =>
      readFile(join(pasta, 'aberto'), 'utf8').catch(() => ''),
    );
    iniciar.kill(sinal);
    assert.equal((await esperar('the starter to end', fim))[0], codigo);
    assert.equal(aberto, `${endereco}/#${fragmento}`);
    // An answer with an error status still means that the engine runs; only a failed request
    // counts as its end.
    await esperar('the engine to end', () =>
      fetch(pastas).then(
        () => false,
        () => true,
      ),
    );
  });
