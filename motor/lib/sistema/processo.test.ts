import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type OpcoesDePrograma, rodarPrograma } from './processo.ts';

test('however a program ends, its end is told and nobody waits for ever', async () => {
  const casos: [string, OpcoesDePrograma, string | number | undefined][] = [
    ['exit 3', {}, 3],
    // Beyond what a timer can hold.
    ['sleep 0.1', { timeout: 2 ** 31 }, 0],
    ['trap "" TERM; while :; do sleep 0.1; done', { timeout: 100 }, 'ETIMEDOUT'],
    // What it started keeps its output open.
    ['sleep 9 & exec sleep 9', { timeout: 100 }, 'ETIMEDOUT'],
    ['exec yes', { maxBuffer: 1000 }, 'ENOBUFS'],
    ['exec sleep 60', { signal: AbortSignal.timeout(100) }, 'ABORT_ERR'],
    ['true', { cwd: '/nada' }, 'ENOENT'],
    ['true \0', {}, 'ERR_INVALID_ARG_VALUE'],
    // Nobody reads it.
    ['true', { input: 'x'.repeat(1_000_000) }, 0],
  ];
  await Promise.all(
    casos.map(async ([comando, opcoes, esperado]) => {
      const { status, error } = await rodarPrograma('sh', ['-c', comando], opcoes);
      assert.equal(error?.code ?? status, esperado, comando);
    }),
  );
});

test('the time during which the computer sleeps is not counted', async () => {
  const fim = rodarPrograma('true', [], { timeout: 400 });
  // Nothing in this process runs for as long, as in a sleep.
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 450);
  assert.equal((await fim).error, null);
});
