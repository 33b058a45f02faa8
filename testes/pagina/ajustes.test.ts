// The settings dialog against the real engine: what it writes, and what it shows when a write is refused.

import assert from 'node:assert/strict';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import type { ConfigLida } from '../../comum/api.ts';
import { lerConfig } from '../../motor/lib/sistema/config.ts';
import { esperar } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { focoEm, teclar, textos } from './cromo.ts';
import { abrirPagina, bancada, pronta } from './pagina.ts';

const NAO_GRAVOU = 'não consegui gravar a configuração — tente de novo';

async function abrirAjustes(pagina: Page, aba: string): Promise<void> {
  await pagina.click('#m-config');
  await pagina.click('#mp-config');
  await pagina.getByRole('tab', { name: aba }).click();
}

/**
 * Asks the engine's own reader from the test's process, so a value that only the page shows does
 * not count.
 */
function gravado(ajuste: keyof ConfigLida, valor: unknown): Promise<unknown> {
  return esperar(`${ajuste} to be stored as ${valor}`, () => lerConfig()[ajuste] === valor);
}

function mostra(pagina: Page, seletor: string, texto: string): Promise<void> {
  return pagina.locator(seletor).getByText(texto, { exact: true }).waitFor();
}

/**
 * Compares the label of the chosen option, not its value, and asks again until it fits, as the
 * list may be filled or put back late.
 */
function escolhida(pagina: Page, lista: string, nome: string): Promise<unknown> {
  const lida = () => pagina.locator(`${lista} > :checked`).textContent();
  return esperar(`${lista} to show "${nome}"`, async () => (await lida()) === nome);
}

/**
 * The answer has status 200 and the error only in its body, so the page must read the body to
 * notice the refusal. The engine never gets the request.
 */
function recusar(pagina: Page, caminho: string): Promise<unknown> {
  return pagina.route(`**${caminho}`, (rota) => rota.fulfill({ json: { erro: 'o disco está cheio' } }));
}

test('cache settings are stored as they change, and a refusal puts the stored value back', async (t) => {
  const pasta = join(pastaDeTeste(), 'prévias');
  await mkdir(pasta);
  // 5 × 2^20 bytes, which the dialog is to count as "5 MB" in one file.
  await writeFile(join(pasta, `${'a'.repeat(40)}.mp4`), Buffer.alloc(5 * 2 ** 20));
  // The relative folder below is refused by the real engine, and that 400 would otherwise count as
  // an error of the page.
  const pagina = await abrirPagina(t, { errosEsperados: /400.*\/api\/config/ });
  await abrirAjustes(pagina, 'Desempenho');
  await escolhida(pagina, '#cfg-limite', '2 GB');

  // The spaces around the path must not be stored: the field and the configuration are both
  // compared with the bare path further down.
  await pagina.fill('#cfg-pasta', ` ${pasta} `);
  await teclar(pagina, 'Enter');
  await mostra(pagina, '#cfg-uso-previas', '5 MB · 1 arquivos');
  // A folder that is not a full path is refused, and the field goes back to the one stored before.
  await pagina.fill('#cfg-pasta', 'prévias');
  await teclar(pagina, 'Enter');
  await pagina.locator('#aviso.erro', { hasText: 'use o caminho completo' }).waitFor();
  assert.equal(await pagina.inputValue('#cfg-pasta'), pasta);
  await pagina.selectOption('#cfg-limite', { label: 'sem limite' });
  await pagina.selectOption('#cfg-hardware', 'desligada');
  // This was the last of the choices, so once it is stored the earlier ones are read without
  // waiting. "sem limite" is stored as 0.
  await gravado('aceleracaoHardware', false);
  assert.deepEqual([lerConfig().limiteCacheMB, lerConfig().pastaCache], [0, pasta]);

  // After a reload the page has nothing left in memory, so the choices shown must come from what
  // was stored.
  await pagina.reload();
  await pronta(pagina);
  await abrirAjustes(pagina, 'Desempenho');
  await escolhida(pagina, '#cfg-limite', 'sem limite');
  await escolhida(pagina, '#cfg-hardware', 'desligada');

  // From here both writes fail. A refused setting shows the dialog's own sentence and the stored
  // choice again, while a refused clearing shows the reason it was given.
  await recusar(pagina, '/api/config');
  await recusar(pagina, '/api/cache-limpar');
  await pagina.selectOption('#cfg-limite', '512');
  await pagina.locator('#aviso.erro', { hasText: NAO_GRAVOU }).waitFor();
  await escolhida(pagina, '#cfg-limite', 'sem limite');
  await pagina.click('#cfg-limpar-previas');
  await pagina.locator('#aviso.erro', { hasText: 'o disco está cheio' }).waitFor();

  // With the routes gone the same click reaches the engine, and the count falls from one file to
  // none.
  await pagina.unrouteAll();
  await pagina.click('#cfg-limpar-previas');
  await mostra(pagina, '#cfg-uso-previas', '0 MB · 0 arquivos');
});

test('each tab of the settings begins at its top', async (t) => {
  const pagina = await abrirPagina(t);
  // The window is low so that the dialog has something to scroll. If all of it fitted, the
  // position would be 0 in any case.
  await pagina.setViewportSize({ width: 940, height: 500 });
  await abrirAjustes(pagina, 'Geral');
  const corpo = pagina.locator('#dialogo .dlg-corpo');
  await corpo.evaluate((este) => este.scrollTo(0, 200));
  await pagina.getByRole('tab', { name: 'Desempenho' }).click();
  assert.equal(await corpo.evaluate(({ scrollTop }) => scrollTop), 0);
});

test('a recording choice leaves the others alone, also while the inputs are still being listed', async (t) => {
  await (await bancada()).motor.pedir('/api/config', { recEntrada: 'Placa', recRuido: 'voz' });
  const pagina = await abrirPagina(t);
  const pedidos: Route[] = [];
  // The request is kept without an answer, so the list of inputs stays unfinished until the test
  // fulfils it.
  await pagina.route('**/api/audio/entradas', (rota) => void pedidos.push(rota));
  await abrirAjustes(pagina, 'Gravação');
  await escolhida(pagina, '#cfg-ruido', 'Voz com respiração e riso');
  assert.match((await pagina.textContent('#cfg-ruido-dica'))!, /medido: tira [\d.]+ dB de ruído/);

  // The inputs are not listed yet, so a dialog that sent all its fields would overwrite "Placa"
  // with whatever the unfinished list holds. Only the channels may change.
  await pagina.selectOption('#cfg-canais', '2');
  await gravado('recCanais', 2);
  assert.deepEqual([lerConfig().recEntrada, lerConfig().recRuido], ['Placa', 'voz']);

  const pedido = await esperar('the request for the inputs', () => pedidos[0]);
  await pedido.fulfill({ json: { entradas: [{ nome: 'Placa', canais: 2, transporte: 'usb' }] } });
  // The label is put together from the three fields of the answer, and the stored input is the one
  // chosen.
  await escolhida(pagina, '#cfg-entrada', 'Placa (2 canais · usb)');
  // The empty value is a choice too: it is stored as it is, and the hint with the measured figure
  // goes away.
  await pagina.selectOption('#cfg-ruido', '');
  await gravado('recRuido', '');
  assert.equal(await pagina.textContent('#cfg-ruido-dica'), '');
});

test('a language holds only once it is stored, and the dialog comes back in it', async (t) => {
  const pagina = await abrirPagina(t);
  // The language is kept by the engine, not by the page, so it has to be put back for whatever
  // uses that engine next.
  t.after(async () => (await bancada()).motor.pedir('/api/config', { idioma: 'pt' }));
  // Two words are enough to see the change, one in the dialog and one outside it. They live in
  // this page only, and a reload would lose them.
  await pagina.evaluate(() => {
    window.QI18N.DIC.en = { Geral: 'General', Estúdio: 'Studio' };
  });
  await abrirAjustes(pagina, 'Geral');

  await recusar(pagina, '/api/config');
  await pagina.selectOption('#cfg-idioma', 'en');
  await pagina.locator('#aviso.erro', { hasText: NAO_GRAVOU }).waitFor();
  // After the refusal both the list and the page itself are still in Portuguese.
  await escolhida(pagina, '#cfg-idioma', 'Português');
  assert.equal(await pagina.getAttribute('html', 'lang'), 'pt');

  await pagina.unrouteAll();
  await pagina.selectOption('#cfg-idioma', 'en');
  await mostra(pagina, '.abas-cfg', 'General');
  // The dialog was drawn anew, yet focus is on the list that was just used, so someone at the
  // keyboard does not lose their place.
  await focoEm(pagina, '#cfg-idioma');
  await escolhida(pagina, '#cfg-idioma', 'English');
  assert.deepEqual(await textos(pagina, '#modos .on'), ['Studio']);
  assert.deepEqual([await pagina.textContent('#aviso'), lerConfig().idioma], ['English', 'en']);
  await teclar(pagina, 'Escape');
  // The redrawn dialog still knows which button opened it, and closing gives focus back there.
  await focoEm(pagina, '#m-config');
});
