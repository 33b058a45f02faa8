import assert from 'node:assert/strict';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { criarPonte } from './ponte.ts';

/** Answers "eco" in two pieces that split a letter, holds "tools/call" back, and ends on "sair". */
const SERVIDOR = `
require('node:readline').createInterface({ input: process.stdin }).on('line', (linha) => {
  const { id, method } = JSON.parse(linha);
  if (method === 'sair') process.exit(3);
  if (method === 'initialize') console.log('ruído\\n' + JSON.stringify({ id, result: {} }));
  if (method === 'errar') console.log(JSON.stringify({ id, error: { message: 'não sei' } }));
  if (method !== 'eco') return;
  const bytes = Buffer.from(JSON.stringify({ id, result: { texto: 'a\\u2028é' } }) + '\\n');
  process.stdout.write(bytes.subarray(0, -5), () => setTimeout(() => process.stdout.write(bytes.subarray(-5)), 20));
});`;

test('answers find their requests, only a plan may take for ever, and the end of the child fails what waits', async (t) => {
  const ponte = criarPonte(process.execPath, ['-e', SERVIDOR]);
  t.after(() => ponte.pedir('sair', {}).catch(() => {}));
  await esperar('the bridge', ponte.pronto);

  t.mock.timers.enable({ apis: ['setTimeout'] });
  const plano = assert.rejects(ponte.pedir('tools/call', { name: 'executar_plano' }), {
    message: 'a ponte com o MCP caiu (código 3) — tente de novo',
  });
  const outra = assert.rejects(
    ponte.pedir('tools/call', { name: 'planejar' }),
    /o MCP não respondeu em 480 s/,
  );
  t.mock.timers.tick(480_000);
  t.mock.timers.reset();
  await esperar('the time-out', outra);

  assert.deepEqual(await esperar('the echo', ponte.pedir('eco', {})), { texto: 'a\u2028é' });
  await assert.rejects(esperar('the error', ponte.pedir('errar', {})), /não sei/);
  await esperar('the end', Promise.all([plano, assert.rejects(ponte.pedir('sair', {}))]));
  assert.equal(ponte.vivo, false);
  await assert.rejects(ponte.pedir('eco', {}), /a ponte com o MCP está fechada/);
});

test('a child that cannot start fails the request at once', async () => {
  await assert.rejects(
    esperar('the failure', criarPonte('/falta', []).pronto),
    /a ponte com o MCP não subiu: /,
  );
});
