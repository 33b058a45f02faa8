/*
 * Runs the bridge against a real child process, Node itself with `SERVIDOR` as its script, so
 * pipes, split chunks and exit codes are genuine. The first test takes one child from its start to
 * its exit, so its steps depend on their order. The second tries a command that can't start.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { estado } from '../sistema/rede.ts';
import { criarPonte } from './ponte.ts';

/** Answers "eco" in two pieces that split a letter, says at "sinal" that call 3 is still at work, and ends on "sair". */
const SERVIDOR = `
require('node:readline').createInterface({ input: process.stdin }).on('line', (linha) => {
  const { id, method } = JSON.parse(linha);
  if (method === 'sair') process.exit(3);
  if (method === 'initialize')
    console.log('ruído\\n' + JSON.stringify({ id, result: { _meta: { rede: [{ destino: 'exemplo.invalid' }] } } }));
  if (method === 'sinal')
    console.log(JSON.stringify({ params: { progressToken: 3 } }) + '\\n' + JSON.stringify({ id, result: {} }));
  if (method === 'errar') console.log(JSON.stringify({ id, error: { message: 'não sei' } }));
  if (method !== 'eco') return;
  const bytes = Buffer.from(JSON.stringify({ id, result: { texto: 'a\\u2028é' } }) + '\\n');
  process.stdout.write(bytes.subarray(0, -5), () => setTimeout(() => process.stdout.write(bytes.subarray(-5)), 20));
});`;

test('answers find their requests, silence has an end except for a plan, and the end of the child fails what waits', async (t) => {
  const ponte = criarPonte(process.execPath, ['-e', SERVIDOR]);
  t.after(() => ponte.pedir('sair', {}).catch(() => {}));
  await esperar('the bridge', ponte.pronto);
  assert.equal(
    estado().externas[0]?.destino,
    'exemplo.invalid',
    'the receipt has what the child connected to',
  );

  t.mock.timers.enable({ apis: ['setInterval'] });
  // The order matters: the child's sign names call 3, which is `legendar` when `initialize` is
  // counted as the first.
  const [plano, longa, muda] = ['executar_plano', 'legendar', 'planejar'].map((name) =>
    ponte.pedir('tools/call', { name }),
  );
  // Attached before the clock moves, so that no rejection goes unhandled.
  const caiu = [plano!, longa!].map((pedido) =>
    assert.rejects(pedido, { message: 'a ponte com o MCP caiu (código 3) — tente de novo' }),
  );
  const calou = assert.rejects(muda!, /o MCP não respondeu em 480 s/);
  t.mock.timers.tick(300_000);
  await esperar('the sign', ponte.pedir('sinal', {}));
  // Now 600 s have passed: `planejar` is beyond its 480, `legendar` has been silent for only 300
  // since the sign, and the plan has no limit.
  t.mock.timers.tick(300_000);
  t.mock.timers.reset();
  await esperar('the time-out', calou);

  // The last five bytes begin inside `é`, and JSON leaves U+2028 unescaped, which must not be
  // taken for a line end.
  assert.deepEqual(await esperar('the echo', ponte.pedir('eco', {})), { texto: 'a\u2028é' });
  await assert.rejects(esperar('the error', ponte.pedir('errar', {})), /não sei/);
  // `sair` exits with code 3 and no answer, so its own request fails along with the two still
  // waiting.
  await esperar('the end', Promise.all([...caiu, assert.rejects(ponte.pedir('sair', {}))]));
  assert.equal(ponte.vivo, false);
  await assert.rejects(ponte.pedir('eco', {}), /a ponte com o MCP está fechada/);
});

test('a child that cannot start fails the request at once', async () => {
  await assert.rejects(
    esperar('the failure', criarPonte('/falta', []).pronto),
    /a ponte com o MCP não subiu: /,
  );
});
