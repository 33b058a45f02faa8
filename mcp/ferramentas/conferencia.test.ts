/*
 * Runs the delivery check on generated sound and video, and compares the verdict, the number of
 * measured items and the exact refusals.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { chamar, recusa } from '../../testes/agente.ts';
import { som, video } from '../../testes/midia.ts';
import { conferir } from './conferencia.ts';

test('conferir judges by the target that came, and approves nothing that it could not measure', async () => {
  const arquivo = await som();
  // An expected duration adds the third item. The target sent as the text '-22' must work like a
  // number.
  const casos: [args: object, veredito: string, itens: number][] = [
    [{}, 'AJUSTAR', 2],
    [{ alvoLufs: '-22', duracaoEsperada: 1 }, 'APROVADO', 3],
    [{ arquivo: await video({ tom: 0, largura: 160, altura: 90 }) }, 'NÃO VERIFICADO', 2],
  ];
  for (const [args, ...esperado] of casos) {
    const { veredito, itens } = await chamar(conferir, { arquivo, ...args });
    assert.deepEqual([veredito, itens.length], esperado);
  }
  // The reason given to the abort must come back as the refusal, which shows that the signal
  // reaches the measuring.
  assert.equal(await recusa(conferir, { arquivo }, { signal: AbortSignal.abort(new Error('fim')) }), 'fim');
  assert.equal(await recusa(conferir, { arquivo, alvoLufs: -4 }), 'alvoLufs deve ficar entre -40 e -5');
  assert.equal(
    await recusa(conferir, { arquivo, duracaoEsperada: 0 }),
    'duracaoEsperada deve ser maior que 0',
  );
  assert.match(await recusa(conferir, { arquivo: '/sumiu.mp4' }), /^o arquivo não existe/);
});
