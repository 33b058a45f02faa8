// The page before an engine that gives no catalogue.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Route } from 'playwright-core';
import { abrirPagina, pronta } from './pagina.ts';

const SEM_RESPOSTA = 'sem resposta do motor / no answer from the engine';

/**
 * Only the refusal brings a reason of its own. Its tags have to come out as plain text, not as
 * markup.
 */
const CASOS: [caso: string, responder: (rota: Route) => Promise<void>, detalhe: string][] = [
  [
    'a refusal',
    (rota) => rota.fulfill({ status: 500, json: { erro: 'sem <b>ffmpeg</b>' } }),
    'sem <b>ffmpeg</b>',
  ],
  ['no answer', (rota) => rota.abort(), SEM_RESPOSTA],
  ['an unreadable answer', (rota) => rota.fulfill({ body: '<html>' }), SEM_RESPOSTA],
  ['an empty answer', (rota) => rota.fulfill({ json: {} }), SEM_RESPOSTA],
];

for (const [caso, responder, detalhe] of CASOS) {
  test(`${caso} takes the whole window, gives its reason, and Enter tries again`, async (t) => {
    const pagina = await abrirPagina(t, {
      // Just the first request gets the bad answer, so the reload after Enter reaches the real
      // engine. The page never gets ready before that, hence no waiting.
      antes: (nova) => nova.route('**/api/catalogo', responder, { times: 1 }),
      esperar: false,
      errosEsperados: /api\/catalogo/,
    });
    assert.equal(await pagina.locator('#fatal details pre').textContent(), detalhe);
    // A single child of the body means that nothing of the desk is left around the message.
    assert.equal(await pagina.locator('body > *').count(), 1);
    // The wait for the load starts before the key, or a quick reload could be missed.
    await Promise.all([pagina.waitForEvent('load'), pagina.keyboard.press('Enter')]);
    await pronta(pagina);
  });
}
