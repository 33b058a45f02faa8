/*
 * Checks that `medirClipes` survives a probe's timeout, that `dur` throws it later, and that
 * measuring again clears it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { normalizar } from '../../motor/lib/filme/projeto.ts';
import { video } from '../../testes/midia.ts';
import { dur, medirClipes } from './medidas.ts';

test('a clip whose file could not be measured in time is refused for that, until it can be', async () => {
  const projeto = normalizar({ trilhas: [{ clipes: [{ caminho: await video() }] }] });
  const clipe = projeto.trilhas[0]!.clipes[0]!;
  process.env.QB_PROBE_TIMEOUT_MS = '1';
  await medirClipes(projeto);
  delete process.env.QB_PROBE_TIMEOUT_MS;
  assert.throws(() => dur(clipe), { message: /^a leitura de ".*" passou do tempo limite/ });
  // The clip still lacks `_duracaoArquivo`, so it is probed again: a failed try stores nothing in
  // `medidos`.
  await medirClipes(projeto);
  assert.equal(dur(clipe), 1);
});
