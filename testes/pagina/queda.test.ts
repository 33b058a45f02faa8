// What is left of the work when the browser or the engine is killed, without a chance to tidy up.

import assert from 'node:assert/strict';
import { once } from 'node:events';
import { copyFile, mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { rascunhosGuardados } from '../../motor/lib/mesa/rascunhos.ts';
import { esperar } from '../esperar.ts';
import { pastaDeTeste, video } from '../midia.ts';
import { subirMotor } from '../motor.ts';
import { abrirPagina, abrirPerfil, bancada, porProjeto, pronta } from './pagina.ts';
import { comRascunhos, comUmClipe, esperarTexto, mover, noDisco, nosRascunhos } from './projetos.ts';

test('ten cuts outlive a killed browser, and after a save and a kill nothing is offered', async (t) => {
  const { origem } = await bancada();
  // The same profile folder is opened at each start, so what the browser had stored outlives its
  // process, and the next page can find the draft there or in the engine's copy.
  const iniciar = async (): Promise<Page> => {
    const contexto = await abrirPerfil(join(pastaDeTeste(), 'perfil'));
    t.after(() => contexto.close());
    const pagina = contexto.pages()[0]!;
    await pagina.goto(`${origem}/#modo=estudio`);
    await pronta(pagina);
    return pagina;
  };

  let pagina = await iniciar();
  // Drafts as long as a film's go to the engine by a road of their own.
  await porProjeto(pagina, await comUmClipe('', { nota: 'longa '.repeat(4000) }, 2));
  // The cuts fall at 0.18, 0.36 and so on to 1.8 s, inside the clip of 2 seconds. A cut of clip 0
  // leaves the rest of the film at index 1, which the next round selects, so ten cuts make eleven
  // clips.
  for (let corte = 1; corte <= 10; corte++) {
    await pagina.evaluate((indice) => {
      window.selecionar({ trilha: 'v1', tipo: 'clipe', indice });
      window.QTL.cursor((indice + 1) * 0.18);
    }, corte - 1);
    await pagina.keyboard.press('s');
  }
  // A kill leaves no time to send anything, so the copy has to be complete before it. The pattern
  // wants eleven `_id`s in one text, and the empty text lets the wait go on while the engine has
  // no draft.
  await esperar('the copy', async () => /(_id.*){11}/.test((await noMotor())[0] ?? ''));
  await matar(pagina);

  pagina = await iniciar();
  await esperarTexto(pagina, '#dialogo', 'sem nome · 11 clipes');
  // An orderly end writes the key-value storage, from which the deleted draft would come back.
  await pagina.context().close();
  pagina = await iniciar();
  await pagina.click('text="Recuperar"');
  await esperarTexto(pagina, '#aviso', 'edição recuperada');
  await pagina.evaluate(() => window.salvarProjeto());
  // If the browser were killed while the engine still had its copy, the next start could offer
  // work that is already saved.
  await esperar('the deletion', async () => (await noMotor()).length === 0);
  await matar(pagina);

  pagina = await iniciar();
  assert.equal(await pagina.isVisible('text="Recuperar"'), false);
});

test('a copy that comes late is offered, or kept beside the work that has begun', async (t) => {
  const { origem } = await bancada();
  const anterior = await abrirPagina(t);
  await porProjeto(anterior, await comUmClipe());
  await mover(anterior, 1);
  await esperar('the draft', async () => (await nosRascunhos(anterior)).length);
  // A page of the same origin that runs none of the editor.
  await anterior.route('**/vazia', (rota) => rota.fulfill({ contentType: 'text/html', body: '' }));
  anterior.on('dialog', (pergunta) => pergunta.accept());
  await anterior.goto(`${origem}/vazia`);
  // Nothing of the editor runs here that could write the draft again, so the pages opened below
  // can learn of it from the engine alone.
  await anterior.evaluate(() => localStorage.clear());
  let soltar = (): void => {};
  const solta = new Promise<void>((seguir) => {
    soltar = seguir;
  });
  // On the context, the route also holds for pages that are opened later. Reading the drafts waits
  // for `soltar`, while other methods pass, so `ocupada` can begin work of its own before the old
  // copy arrives.
  await anterior.context().route('**/api/rascunhos', async (rota) => {
    if (rota.request().method() === 'GET') await solta;
    await rota.continue();
  });
  const [quieta, ocupada, noInicio] = await Promise.all([
    abrirAoLado(anterior),
    abrirAoLado(anterior),
    abrirAoLado(anterior, 'inicio=1'),
  ]);
  await porProjeto(ocupada, await comUmClipe());
  await mover(ocupada, 2);
  await esperar('the new draft', async () => (await nosRascunhos(ocupada)).length);
  soltar();

  await esperarTexto(quieta, '#dialogo', 'Recuperar a edição em andamento?');
  await esperarTexto(noInicio, '#ini-continuar', 'sem nome · 1 clipe');
  // The late copy (1) joins the storage beside the new work (2) and replaces nothing. The page
  // that is being worked in gets no question about it.
  await comRascunhos(ocupada, 1, 2);
  assert.equal(await ocupada.isVisible('text="Recuperar"'), false);
});

test('after the clock was set back, a crash still leaves the last edit', async (t) => {
  const { origem } = await bancada();
  const anterior = await abrirPagina(t);
  await porProjeto(anterior, await comUmClipe());
  await mover(anterior, 1);
  await comRascunhos(anterior, 1);
  const noDiscoAinda = await anterior.evaluate(() => JSON.stringify(localStorage));
  // One day back in milliseconds. By the clock alone the edit to 2 is now older than the one to 1,
  // so a choice by time would bring back the wrong one.
  await anterior.evaluate(() => {
    const { now } = Date;
    Date.now = () => now() - 86_400_000;
  });
  await mover(anterior, 2);
  await comRascunhos(anterior, 2);
  await esperar('its copy', async () => (await noMotor()).some((texto) => texto.includes('"inicio":2,')));
  await anterior.route('**/vazia', (rota) => rota.fulfill({ contentType: 'text/html', body: '' }));
  anterior.on('dialog', (pergunta) => pergunta.accept());
  await anterior.goto(`${origem}/vazia`);
  // The storage goes back to the draft at 1, as if the crash had come before the last write
  // reached the disk. The edit to 2 is then left in the engine's copy.
  await anterior.evaluate((antes) => Object.assign(localStorage, JSON.parse(antes)), noDiscoAinda);
  const seguinte = await abrirAoLado(anterior);
  await comRascunhos(seguinte, 2);
});

test('when a killed engine is started again, the page goes on by itself with its project and its files', async (t) => {
  const pasta = join(homedir(), 'Viagem');
  await mkdir(pasta, { recursive: true });
  const caminho = join(pasta, 'filme.mp4');
  await copyFile(await video({ segundos: 2 }), caminho);
  let motor = await subirMotor();
  t.after(() => motor.parar());
  const { porta } = motor;
  const pagina = await (await bancada()).navegador.newPage({ viewport: { width: 1440, height: 900 } });
  t.after(() => pagina.close());
  await pagina.goto(`http://127.0.0.1:${porta}/#modo=estudio`);
  await pronta(pagina);
  await pagina.evaluate((dir) => window.abrirPasta(dir), pasta);
  await porProjeto(pagina, { nome: 'volta', trilhas: [{ id: 'v1', clipes: [{ caminho, saida: 1 }] }] });
  await pagina.evaluate(() => window.salvarProjeto());

  // The listener is there before the kill, so the event can not be missed. Waiting for it also
  // makes sure that the old process has let go of the port, which the next engine takes again.
  const fim = once(motor.processo, 'close');
  motor.processo.kill('SIGKILL');
  await fim;
  await mover(pagina, 3);
  await esperarTexto(pagina, '#aviso.erro', 'Perdi a conexão com o motor');
  // The page keeps talking to the address it was loaded from, so the new engine must listen at the
  // same port. `t.after` reads `motor` when it runs, and so stops this one.
  motor = await subirMotor({}, [`--porta=${porta}`]);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  assert.equal((await noDisco('volta')).inicio, 3);
  // The edit may reach the engine before the page's next question whether it is back.
  await esperarTexto(pagina, '#estado', 'pronto');
  await pagina.locator('#aviso').waitFor({ state: 'hidden' });
  const existe = () => motor.pedir(`/api/existe?f=${encodeURIComponent(caminho)}`);
  // The test tells the new engine nothing of the folder. A 200 therefore means that the page has
  // opened it again by itself.
  await esperar('the engine to know the folder again', async () => (await existe()).status === 200);
});

async function abrirAoLado(outra: Page, endereco = 'modo=estudio'): Promise<Page> {
  const pagina = await outra.context().newPage();
  await pagina.goto(`${(await bancada()).origem}/#${endereco}`);
  await pronta(pagina);
  return pagina;
}

/** The texts of the drafts of which the engine has a copy. */
async function noMotor(): Promise<string[]> {
  // A deleted draft stays listed with a null text; the empty array makes `flatMap` drop it, so
  // that the length counts living drafts.
  return (await rascunhosGuardados()).flatMap(({ texto }) => texto ?? []);
}

/** Kills all of the browser's processes. */
async function matar(pagina: Page): Promise<void> {
  const navegador = pagina.context().browser()!;
  const { processInfo } = await (await navegador.newBrowserCDPSession()).send('SystemInfo.getProcessInfo');
  const { id } = processInfo.find(({ type }) => type === 'browser')!;
  // The browser leads a process group of its own.
  process.kill(-id, 'SIGKILL');
  // Signal 0 is not delivered; it just asks whether the process exists, and throws once it is
  // gone.
  await esperar('the browser to be gone', () => {
    try {
      return !process.kill(id, 0);
    } catch {
      return true;
    }
  });
}
