import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { createInterface } from 'node:readline';
import { test } from 'node:test';
import { setTimeout as esperar } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';

test('without a window Quobrin opens in the browser at an address that answers, and an interrupt ends the engine too', async () => {
  // In place of the system's programs that open an address.
  const pasta = await mkdtemp(join(tmpdir(), 'navegador-'));
  for (const nome of ['xdg-open', 'open'])
    await writeFile(join(pasta, nome), `#!/bin/sh\nprintf %s "$1" > "${pasta}/aberto"`, { mode: 0o755 });
  const iniciar = spawn(
    process.execPath,
    [fileURLToPath(new URL('iniciar.js', import.meta.url)), '--porta=0', '--projeto=aula'],
    { env: { ...process.env, PATH: pasta + delimiter + process.env.PATH } },
  );
  const fim = once(iniciar, 'exit');
  let endereco: string | undefined;
  for await (const linha of createInterface(iniciar.stdout)) {
    endereco = /http:\/\/127\.0\.0\.1:\d+/.exec(linha)?.[0];
    if (endereco) break;
  }
  const pastas = `${endereco}/api/pastas`;
  assert.equal((await fetch(pastas, { headers: { 'X-Quobrin': '1' } })).status, 200);
  let aberto = '';
  for (let vezes = 0; !aberto && vezes < 300; vezes++)
    aberto = await esperar(50).then(() => readFile(join(pasta, 'aberto'), 'utf8').catch(() => ''));
  iniciar.kill('SIGINT');
  assert.deepEqual(await fim, [0, null]);
  assert.equal(aberto, `${endereco}/#modo=estudio&projeto=aula`);
  await assert.rejects(fetch(pastas));
});
