// Loaded before each test file: they run side by side, so each gets a home and a temporary folder of
// its own, and a watchdog.

import { mkdirSync, mkdtempSync } from 'node:fs';
import { join } from 'node:path';

const { QUOBRIN_TESTES: base } = process.env;
if (base) {
  // What a test starts stays in the place of that test.
  delete process.env.QUOBRIN_TESTES;
  const lugar = mkdtempSync(join(base, 'teste-'));
  const casa = join(lugar, 'pessoas', 'teste');
  const temporaria = join(lugar, 'tmp');
  mkdirSync(casa, { recursive: true });
  mkdirSync(temporaria);
  for (const nome of ['HOME', 'USERPROFILE']) process.env[nome] = casa;
  for (const nome of ['TMPDIR', 'TEMP', 'TMP']) process.env[nome] = temporaria;
  // In a build that has a site, every opened page would ask the real update feed.
  process.env.QB_ATUALIZACAO_TESTE = '1';
  // The measures have the same kind of place, but are no tests.
  if (process.env.NODE_TEST_CONTEXT) (await import('./vigia.mjs')).vigiar(join(base, 'parados.txt'));
}
