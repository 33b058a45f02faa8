/*
 * Checks how a wait can end: with a truthy answer, a promise's value even if that is 0, the look's
 * own error, or a message naming what did not come.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { esperar } from './esperar.ts';

test('a wait ends with its sign, with its failure or by naming what never came, also under a fake clock', async (t) => {
  // Nothing advances this clock, so waits that used it would hang.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const respostas = [false, undefined, 'chegou'];
  assert.equal(await esperar('the third answer', async () => respostas.shift()), 'chegou');
  assert.equal(await esperar('a promise of nothing', Promise.resolve(0)), 0);
  await assert.rejects(
    esperar('a look that fails', () => assert.fail('quebrou')),
    { message: 'quebrou' },
  );
  const nunca = new Promise(() => {});
  for (const sinal of [nunca, () => nunca, () => false])
    await assert.rejects(esperar('the engine', sinal, 20), { message: 'waited 0.02 s for the engine' });
});
