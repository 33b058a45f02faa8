import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { esperar } from '../testes/esperar.ts';

for (const [pedido, fragmento] of [
  ['--projeto=aula', 'modo=estudio&projeto=aula'],
  ['', 'inicio=1'],
] as const)
  test(`without a window Quobrin opens in the browser at #${fragmento}, and an interrupt ends the engine too`, async () => {
    // In place of the system's programs that open an address.
    const pasta = await mkdtemp(join(tmpdir(), 'navegador-'));
    for (const nome of ['xdg-open', 'open'])
      await writeFile(join(pasta, nome), `#!/bin/sh\nprintf %s "$1" > "${pasta}/aberto"`, { mode: 0o755 });
    // The start would install it on a machine that has none.
    await writeFile(join(pasta, 'whisper-cli'), '#!/bin/sh', { mode: 0o755 });
    const iniciar = spawn(
      process.execPath,
      [fileURLToPath(new URL('iniciar.js', import.meta.url)), '--porta=0', pedido],
      { env: { ...process.env, PATH: pasta + delimiter + process.env.PATH } },
    );
    const fim = once(iniciar, 'exit');
    let dito = '';
    iniciar.stdout.on('data', (parte) => {
      dito += parte;
    });
    const [endereco] = await esperar('the address to be printed', () =>
      /http:\/\/127\.0\.0\.1:\d+(?=\D)/.exec(dito),
    );
    const pastas = `${endereco}/api/pastas`;
    assert.equal((await fetch(pastas, { headers: { 'X-Quobrin': '1' } })).status, 200);
    const aberto = await esperar('the browser to be opened', () =>
      readFile(join(pasta, 'aberto'), 'utf8').catch(() => ''),
    );
    iniciar.kill('SIGINT');
    assert.deepEqual(await esperar('the starter to end', fim), [0, null]);
    assert.equal(aberto, `${endereco}/#${fragmento}`);
    await assert.rejects(fetch(pastas));
  });
