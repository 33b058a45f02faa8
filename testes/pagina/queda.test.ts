// What is left of the drafts when the browser is killed: a profile on disk, and no chance to tidy up.

import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { abrirPerfil, bancada, porProjeto, pronta } from './pagina.ts';
import { comUmClipe, esperarTexto } from './projetos.ts';

test('ten cuts outlive a killed browser, and after a save and a kill nothing is offered', async (t) => {
  const { origem } = await bancada();
  const iniciar = async (): Promise<Page> => {
    const contexto = await abrirPerfil(join(pastaDeTeste(), 'perfil'));
    t.after(() => contexto.close());
    const pagina = contexto.pages()[0]!;
    await pagina.goto(`${origem}/#modo=estudio`);
    await pronta(pagina);
    return pagina;
  };

  let pagina = await iniciar();
  // This makes the browser close the page's connection to the copies, as a fault of the disk does.
  const ferramentas = await pagina.context().newCDPSession(pagina);
  await ferramentas.send('Storage.clearDataForOrigin', { origin: origem, storageTypes: 'indexeddb' });
  await porProjeto(pagina, await comUmClipe('', {}, 2));
  for (let corte = 1; corte <= 10; corte++) {
    await pagina.evaluate((indice) => {
      window.selecionar({ trilha: 'v1', tipo: 'clipe', indice });
      window.QTL.cursor((indice + 1) * 0.18);
    }, corte - 1);
    await pagina.keyboard.press('s');
  }
  await pagina.waitForFunction(
    () => JSON.parse(localStorage['quobrin.rascunho:sem-nome'] ?? 'null')?.projeto.trilhas[0].clipes[10],
  );
  await matar(pagina);

  pagina = await iniciar();
  assert.match(String(await pagina.textContent('#dialogo')), /sem nome · 11 clipes/);
  // An orderly end writes the key-value storage, from which the deleted draft would come back.
  await pagina.context().close();
  pagina = await iniciar();
  await pagina.click('text="Recuperar"');
  await esperarTexto(pagina, '#aviso', 'edição recuperada');
  await pagina.evaluate(() => window.salvarProjeto());
  await matar(pagina);

  pagina = await iniciar();
  assert.equal(await pagina.isVisible('text="Recuperar"'), false);
});

/** Kills all of the browser's processes, as soon as the writes that the page has begun have ended. */
async function matar(pagina: Page): Promise<void> {
  const escritas = pagina.evaluate(async () => {
    for (const { name = '' } of await indexedDB.databases()) {
      const pedido = indexedDB.open(name);
      await new Promise((seguir) => pedido.addEventListener('success', seguir));
      const leitura = pedido.result.transaction([...pedido.result.objectStoreNames]);
      const contagem = leitura.objectStore(leitura.objectStoreNames[0]!).count();
      await new Promise((seguir) => contagem.addEventListener('success', seguir));
    }
  });
  await esperar("the page's writes", escritas);
  const navegador = pagina.context().browser()!;
  const { processInfo } = await (await navegador.newBrowserCDPSession()).send('SystemInfo.getProcessInfo');
  const { id } = processInfo.find(({ type }) => type === 'browser')!;
  // The browser leads a process group of its own.
  process.kill(-id, 'SIGKILL');
  await esperar('the browser to be gone', () => {
    try {
      return !process.kill(id, 0);
    } catch {
      return true;
    }
  });
}
