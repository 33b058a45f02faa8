/*
 * Drives the editor through closing, reopening and recovering, to check that unsaved work survives
 * as a draft in the browser's storage and as a copy with the engine. A test typically moves the
 * clip to a second of its own, waits until the draft has arrived, reopens the window and then
 * recovers, discards or postpones. The clip's second is afterwards read in the page, in the drafts
 * or in the file, and tells which work was kept. Windows of one browser context share the storage,
 * while separate contexts meet through the engine's folder of drafts, so the waits for a copy must
 * come before the step that depends on it.
 */
import assert from 'node:assert/strict';
import { copyFile, mkdir, readdir, readFile, rename, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { criarNormalizador } from '../../comum/projeto.ts';
import { salvar } from '../../motor/lib/filme/projeto.ts';
import { pastaDeRascunhos, rascunhosGuardados } from '../../motor/lib/mesa/rascunhos.ts';
import { esperar } from '../esperar.ts';
import { pastaDeTeste, video } from '../midia.ts';
import { subirMotor } from '../motor.ts';
import { abrirPagina, bancada, porProjeto, pronta, quadros } from './pagina.ts';
import {
  arquivoDe,
  comRascunhos,
  comUmClipe,
  esperarTexto,
  gravarDeFora,
  mover,
  naPagina,
  noDisco,
  nosRascunhos,
  olhadas,
  semAutosave,
} from './projetos.ts';

/** Closes the window at once, without saving, and starts again in the same profile. */
async function fecharEReabrir(pagina: Page): Promise<Page> {
  const { origin } = new URL(pagina.url());
  pagina.on('dialog', (pergunta) => void pergunta.accept());
  // With `runBeforeUnload`, `close` does not wait until the page is gone, hence the event beside
  // it. The new page belongs to the same context and finds the same storage.
  await Promise.all([pagina.waitForEvent('close'), pagina.close({ runBeforeUnload: true })]);
  const nova = await pagina.context().newPage();
  await nova.goto(`${origin}/#modo=estudio`);
  await pronta(nova);
  return nova;
}

/** Until the engine has the draft with the clip at that second. */
function copiado(inicio: number): Promise<unknown> {
  // The comma after the number keeps 3 from matching 30 or 3.5. Drafts that were deleted have a
  // null text and are passed over.
  return esperar('the copy', async () =>
    (await rascunhosGuardados()).some(({ texto }) => texto?.includes(`"inicio":${inicio},`)),
  );
}

test('work that was never saved comes back, also when other work was begun before deciding', async (t) => {
  let pagina = await abrirPagina(t);
  // The first round leaves the draft at 3 undecided and the second begins other work at 5. The
  // newer one is then recovered, and saving it removes its own draft, so that 3 remains to be
  // discarded.
  for (const inicio of [3, 5]) {
    await porProjeto(pagina, await comUmClipe());
    await mover(pagina, inicio);
    pagina = await fecharEReabrir(pagina);
    await esperarTexto(pagina, '#dialogo', /Havia uma edição em andamento: sem nome · 1 clipe/);
    if (inicio === 3) await pagina.click('text="Decidir depois"');
  }
  await pagina.click('text="Recuperar"');
  await esperarTexto(pagina, '#aviso', 'edição recuperada');
  assert.equal((await naPagina(pagina)).inicio, 5);
  assert.equal(await pagina.textContent('#salvo'), 'não salvo');
  await pagina.evaluate(() => window.salvarProjeto());
  assert.deepEqual(await nosRascunhos(pagina), [3]);

  pagina = await fecharEReabrir(pagina);
  await pagina.click('text="Descartar"');
  assert.deepEqual(await nosRascunhos(pagina), []);
});

test('a film that was never saved is offered at another port, and gone from both once it was thrown away', async (t) => {
  const daqui = await abrirPagina(t);
  // Another port is another origin, and the other context has a storage of its own. The two pages
  // can therefore know of each other's drafts just through the engines' common folder.
  const outroMotor = await subirMotor();
  t.after(() => outroMotor.parar());
  const outroNavegador = await (await bancada()).navegador.newContext();
  t.after(() => outroNavegador.close());
  const abrirLa = async (): Promise<Page> => {
    const pagina = await outroNavegador.newPage();
    await pagina.goto(`http://127.0.0.1:${outroMotor.porta}/#modo=estudio`);
    await pronta(pagina);
    return pagina;
  };
  await porProjeto(daqui, await comUmClipe());
  await mover(daqui, 3);
  await copiado(3);
  // Hidden or left, a window has nothing new to send.
  const enviados: (string | null)[] = [];
  daqui.on('request', (pedido) => {
    if (pedido.url().endsWith('/api/rascunhos')) enviados.push(pedido.postData());
  });
  // The event is made by hand, so the page stays and its requests can be counted. The draft at 3
  // has reached the engine already and must not be sent again.
  await daqui.evaluate(() => window.dispatchEvent(new Event('pagehide')));
  await quadros(daqui);
  assert.deepEqual(enviados, []);

  const la = await abrirLa();
  // Work of the same name that is begun there takes the place of neither.
  await la.click('text="Decidir depois"');
  await porProjeto(la, await comUmClipe());
  await mover(la, 5);
  await esperar('both drafts', async () => String(await nosRascunhos(la)) === '3,5');
  await copiado(5);
  await la.close();
  const denovo = await fecharEReabrir(daqui);
  await comRascunhos(denovo, 3, 5);
  const pasta = pastaDeRascunhos();
  // The mask leaves the permission bits of the mode. Each of the two drafts has one file, which
  // its owner alone may read and write.
  const modos = (await readdir(pasta)).map(async (nome) => (await stat(join(pasta, nome))).mode & 0o777);
  if (process.platform !== 'win32') assert.deepEqual(await Promise.all(modos), [0o600, 0o600]);

  await denovo.click('text="Descartar"');
  // The discarded draft, the newer one at 5, stays with the engine as an entry whose text is null.
  // By this the other browser, which had 5 in its own storage, learns to drop it, and shows 3
  // alone.
  await esperar('the deletion', async () => (await rascunhosGuardados()).some(({ texto }) => texto === null));
  await comRascunhos(await abrirLa(), 3);
});

test('work that goes on in one browser outlives what another one does with the draft that it knows', async (t) => {
  for (const [escolha, ficam] of [
    ['Descartar', [5]],
    ['Recuperar', [3, 5]],
  ] as const) {
    const daqui = await abrirPagina(t);
    await porProjeto(daqui, await comUmClipe());
    await mover(daqui, 3);
    await copiado(3);
    const outroNavegador = await (await bancada()).navegador.newContext();
    t.after(() => outroNavegador.close());
    const la = await outroNavegador.newPage();
    await la.goto(daqui.url());
    await pronta(la);
    // The other browser has been offered the draft at 3, and now the work here goes on to 5. Its
    // click therefore decides about a state that is out of date here.
    await mover(daqui, 5);
    await copiado(5);
    // Recovering also sends a null text for the old draft, as discarding does. The wait starts
    // together with the click, so a quick answer is not missed.
    await Promise.all([
      la.waitForResponse(
        (resposta) =>
          resposta.request().postDataJSON()?.texto === null && resposta.url().endsWith('/rascunhos'),
      ),
      la.click(`text="${escolha}"`),
    ]);
    // Here in case this browser is killed before it has stored that.
    await copiado(5);
    // The work at 5 stays in both cases. After recovering, the other browser's own work at 3
    // stands beside it.
    await comRascunhos(await fecharEReabrir(daqui), ...ficam);
  }
});

test('a draft is recovered as it is at the click, and of two windows that go on with it neither loses its work', async (t) => {
  const primeira = await abrirPagina(t);
  await porProjeto(primeira, await comUmClipe());
  const moverPara = async (inicio: number): Promise<void> => {
    await mover(primeira, inicio);
    await esperar('the draft', async () => (await nosRascunhos(primeira))[0] === inicio);
  };
  await moverPara(3);
  const segunda = await primeira.context().newPage();
  await segunda.goto(primeira.url());
  await esperarTexto(segunda, '#dialogo', 'Havia uma edição em andamento');
  // The question is already open in the second window when the draft changes, so a text remembered
  // from then would bring back 3.
  await moverPara(5);
  await esperar('the draft in the second window', async () => (await nosRascunhos(segunda))[0] === 5);
  await segunda.click('text="Recuperar"');
  await esperarTexto(segunda, '#aviso', 'edição recuperada');
  assert.equal((await naPagina(segunda)).inicio, 5);
  // The first window is told that it is being left, and still must not put a second draft beside
  // the one that was taken over.
  await primeira.evaluate(() => window.dispatchEvent(new Event('pagehide')));
  assert.deepEqual(await nosRascunhos(segunda), [5]);

  // Both windows go on, and the one that is behind writes last.
  await mover(segunda, 7);
  await esperar('the work of the second window', async () => (await nosRascunhos(primeira)).includes(7));
  await segunda.close();
  // Closing makes the first window write its state at 5 once more, after the second one has stored
  // 7. Both must be left, and the later work at 7 is what is offered.
  const nova = await fecharEReabrir(primeira);
  assert.deepEqual(await nosRascunhos(nova), [5, 7]);
  await nova.click('text="Recuperar"');
  await esperarTexto(nova, '#aviso', 'edição recuperada');
  assert.equal((await naPagina(nova)).inicio, 7);
});

test('a recovered draft reaches its file, unless the file changed while the window was closed', async (t) => {
  await gravarDeFora('fechado');
  // The autosave is refused from the start, so the edit lives in the draft alone. The route
  // belongs to this page; the reopened one can save again.
  let pagina = await abrirPagina(t, { endereco: 'projeto=fechado', antes: semAutosave });
  await mover(pagina, 3);
  pagina = await fecharEReabrir(pagina);
  await pagina.click('text="Recuperar"');
  await esperarTexto(pagina, '#salvo', /salvo automaticamente \d\d:\d\d/);
  assert.deepEqual([await noDisco('fechado'), await nosRascunhos(pagina)], [{ inicio: 3, grao: 0 }, []]);

  await semAutosave(pagina);
  await mover(pagina, 4);
  pagina = await fecharEReabrir(pagina);
  await gravarDeFora('fechado', { grao: 1 });
  await pagina.click('text="Recuperar"');
  await esperarTexto(pagina, '#aviso.erro', 'mudou fora do editor');
  // Five questions take longer than an autosave waits, so a wrong write would have happened by
  // now. The file keeps the outside grain of 1 with the clip at 0, and the edit at 4 stays a
  // draft.
  await olhadas(pagina, 5);
  assert.deepEqual([await noDisco('fechado'), await nosRascunhos(pagina)], [{ inicio: 0, grao: 1 }, [4]]);
});

test('work without any picture never reaches the file of the film from which it came, also when it is recovered', async (t) => {
  // The normalizer gives the project its full form, so that its tracks can be taken over and the
  // title added beside them. When the clips are removed later, the title still makes it a project
  // with content.
  const { trilhas } = criarNormalizador(String).normalizar(await comUmClipe());
  const titulos = { id: 't', tipo: 'texto', textos: [{ texto: 'Fim', inicio: 0, fim: 1 }] };
  await gravarDeFora('inteiro', { trilhas: [...trilhas, titulos] });
  let pagina = await abrirPagina(t, { endereco: 'projeto=inteiro' });
  await pagina.evaluate(() =>
    window.mudar('remover', () => Object.assign(window.APP.projeto.trilhas[0]!, { clipes: [] })),
  );
  pagina = await fecharEReabrir(pagina);
  await pagina.click('text="Recuperar"');
  await esperarTexto(pagina, '#aviso', 'edição recuperada');
  assert.equal(await pagina.evaluate(() => window.APP.arquivoProjeto), '');
  // Had the emptied track been written, there would be no first clip, and this would read
  // undefined instead of 0.
  assert.equal((await noDisco('inteiro')).inicio, 0);
});

test('what was saved while the disk of a project was away is offered once it is back', async (t) => {
  await gravarDeFora('no-disco');
  let pagina = await abrirPagina(t, { endereco: 'projeto=no-disco', errosEsperados: /404.*versao/ });
  // The page must have learned the file's time once before the file disappears.
  await olhadas(pagina, 1);
  const noDiscoAusente = join(pastaDeTeste(), 'no-disco.json');
  await rename(arquivoDe('no-disco'), noDiscoAusente);
  await mover(pagina, 3);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  pagina = await fecharEReabrir(pagina);
  // The file was perhaps just deleted, and holds all again.
  assert.equal(await pagina.getByText('Recuperar').isVisible(), false);
  // This replaces the file that the autosave made meanwhile, as when the disk comes back with its
  // old state. The clip is at 0 there, so the draft at 3 has something to offer again.
  await rename(noDiscoAusente, arquivoDe('no-disco'));
  pagina = await fecharEReabrir(pagina);
  await pagina.click('text="Recuperar"');
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  assert.deepEqual([await noDisco('no-disco'), await nosRascunhos(pagina)], [{ inicio: 3, grao: 0 }, []]);
});

test('a draft gets its media and its file back from an engine that never saw their folders', async (t) => {
  const caminho = join(homedir(), 'Viagem', 'dia 1', 'filme.mp4');
  const vizinho = join(homedir(), 'Viagem', 'outro.mp4');
  const arquivo = join(homedir(), 'Trabalho', 'viagem.qbrn.json');
  for (const um of [caminho, arquivo]) await mkdir(dirname(um), { recursive: true });
  await copyFile(await video({ segundos: 2 }), caminho);
  await salvar({ nome: 'viagem' }, arquivo);
  const projeto = { nome: 'viagem', trilhas: [{ id: 'v1', clipes: [{ caminho, saida: 1 }] }] };
  const pagina = await abrirPagina(t, {
    errosEsperados: /403.*api\/(existe|projeto\/versao)/,
    antes: (nova) =>
      nova.addInitScript(
        (texto) => localStorage.setItem('quobrin.rascunho', texto),
        JSON.stringify({ arquivo, projeto }),
      ),
  });
  // Listened for before the click, since recovering may ask for the picture at once. A 200 shows
  // that the engine now serves the clip from a folder that it had refused.
  const quadro = pagina.waitForResponse('**/api/thumb-em?*');
  await pagina.click('text="Recuperar"');
  assert.equal((await quadro).status(), 200);
  await esperarTexto(pagina, '#salvo', 'salvo automaticamente');
  assert.match(await readFile(arquivo, 'utf8'), /filme\.mp4/);
  const { motor } = await bancada();
  // The neighbour lies one folder above the clip. Recovering must open what the draft uses, and
  // not the folders around it.
  assert.equal((await motor.pedir(`/api/existe?f=${encodeURIComponent(vizinho)}`)).status, 403);
});

test('when the storage is full, the oldest films make room for the next and stay on the home screen', async (t) => {
  const pagina = await abrirPagina(t);
  // All is taken but for the room of two films and a half.
  await pagina.evaluate(() => {
    // This holds 100,000 characters free while the rest is filled. Sizes from 4,194,304 down to 1
    // are tried, and those that no longer fit throw and are skipped. Once `vago` is removed, two
    // drafts of a little over 40,000 fit, and a third does not.
    localStorage.setItem('vago', 'x'.repeat(100_000));
    for (let letras = 2 ** 22; letras >= 1; letras /= 2)
      try {
        localStorage.setItem(`cheio-${letras}`, 'x'.repeat(letras));
      } catch {}
    localStorage.removeItem('vago');
  });
  for (const inicio of [3, 5, 7]) {
    await porProjeto(pagina, await comUmClipe('', { longo: 'x'.repeat(40_000) }));
    await mover(pagina, inicio);
    const guardados = async () => (await rascunhosGuardados()).map(({ texto }) => texto ?? '');
    await esperar('the copy', async () =>
      (await guardados()).some((texto) => texto.includes(`"inicio":${inicio},`)),
    );
  }
  const naTela = async (): Promise<string[]> => {
    await pagina.click('#topo-logo');
    await pagina.locator('#ini-grade').waitFor();
    // Not the inner text: a card that was not painted yet has none.
    const cartoes = await pagina.locator('.ini-cartao', { hasText: 'não salvo' }).allTextContents();
    await pagina.click('.ini-lado [data-id="editor"]');
    return cartoes.map((texto) => texto.match(/0:\d\d/)![0]);
  };
  // The clip lasts one second, so the films at 5 and 3 end at 0:06 and 0:04. The storage has room
  // for two drafts, yet the oldest film is still shown, and can be opened, from the engine's copy.
  assert.deepEqual(await naTela(), ['0:06', '0:04']);
  assert.equal((await nosRascunhos(pagina)).length, 2);

  pagina.on('dialog', (pergunta) => void pergunta.accept());
  await pagina.reload();
  await pronta(pagina);
  await pagina.click('text="Decidir depois"');
  assert.deepEqual(await naTela(), ['0:06', '0:04']);
  await pagina.click('#topo-logo');
  await pagina.click('.ini-cartao:has-text("0:04")');
  await esperarTexto(pagina, '#aviso', 'edição recuperada');
  assert.equal((await naPagina(pagina)).inicio, 3);
});

test('a full storage is told once, and no other project takes the place of what it can not keep', async (t) => {
  const outro = await gravarDeFora('outro');
  const pagina = await abrirPagina(t);
  // Six million characters are more than the browser lets one origin store, so this draft can not
  // be kept however much is cleared away.
  await porProjeto(pagina, await comUmClipe('', { enorme: 'x'.repeat(6_000_000) }));
  await mover(pagina, 3);
  await esperarTexto(pagina, '#aviso.erro', 'grande demais');
  await pagina.evaluate((arquivo) => window.abrirProjeto(arquivo), outro);
  assert.match(await pagina.innerText('#aviso.erro'), /^não há espaço para guardar o projeto aberto/);
  assert.equal((await naPagina(pagina)).inicio, 3);
  // The message is clicked away first, so that the next check sees a new one and not what is left
  // of the old. A new project must be refused just as the opening of another was, with the clip
  // still at 3.
  await pagina.click('#aviso button');
  await pagina.evaluate(() => window.novoProjeto());
  assert.match(await pagina.innerText('#aviso.erro'), /^não há espaço para guardar o projeto aberto/);
  assert.equal((await naPagina(pagina)).inicio, 3);
});
