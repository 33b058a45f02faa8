import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';

test('starting Quobrin prints an address that answers, and an interrupt ends the engine too', async () => {
  const iniciar = spawn(process.execPath, [
    fileURLToPath(new URL('iniciar.js', import.meta.url)),
    '--porta=0',
  ]);
  const fim = once(iniciar, 'exit');
  let endereco: string | undefined;
  for await (const linha of createInterface(iniciar.stdout)) {
    endereco = /http:\/\/127\.0\.0\.1:\d+/.exec(linha)?.[0];
    if (endereco) break;
  }
  const pastas = `${endereco}/api/pastas`;
  assert.equal((await fetch(pastas, { headers: { 'X-Quobrin': '1' } })).status, 200);
  iniciar.kill('SIGINT');
  assert.deepEqual(await fim, [0, null]);
  await assert.rejects(fetch(pastas));
});
