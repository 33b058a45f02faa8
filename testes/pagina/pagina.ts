// The real page in a real browser, against the real engine: one of each for a test file, and a fresh
// profile for every test.

import assert from 'node:assert/strict';
import { after, type TestContext } from 'node:test';
import type { Page } from 'playwright-core';
import { type Bancada, montarBancada, type OpcoesDaPagina } from './bancada.ts';

export * from './bancada.ts';

let montada: Promise<Bancada> | undefined;

after(async () => (await montada)?.desmontar());

export function bancada(): Promise<Bancada> {
  montada ??= montarBancada();
  return montada;
}

/** The page when it is ready. The test fails on any error of the console that `errosEsperados` doesn't match. */
export async function abrirPagina(
  t: TestContext,
  { errosEsperados, ...opcoes }: OpcoesDaPagina & { errosEsperados?: RegExp } = {},
): Promise<Page> {
  const { pagina, erros } = await (await bancada()).abrir(opcoes);
  t.after(async () => {
    const inesperados = erros.filter((erro) => !errosEsperados?.test(erro));
    // A test's answer to a request may still be on its way, and would fail the file once the page is gone.
    if (!pagina.isClosed()) await pagina.unrouteAll({ behavior: 'ignoreErrors' });
    await pagina.context().close();
    assert.deepEqual(inesperados, []);
  });
  return pagina;
}
