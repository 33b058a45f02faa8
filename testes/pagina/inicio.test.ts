// The home screen: when it is what a person sees first, what it lists, and what happens to the work behind it.

import assert from 'node:assert/strict';
import { rename, utimes, writeFile } from 'node:fs/promises';
import { before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { video } from '../midia.ts';
import { focoEm, teclar, textos } from './cromo.ts';
import { abrirPagina, nosVideos, porProjeto, pronta, quadros } from './pagina.ts';
import {
  arquivoDe,
  comUmClipe,
  gravarDeFora,
  mover,
  naPagina,
  noDisco,
  nosRascunhos,
  olhadas,
  semAutosave,
} from './projetos.ts';

/**
 * Runs in the page ahead of its own scripts. The handler that the page hands to aoComando is kept
 * as window.doMenu, so that a test can give a menu command by its name.
 */
const PONTE = 'window.QBAPP = { noAplicativo: true, aoComando(atender) { window.doMenu = atender; } }';

/**
 * Looks at the first track alone, and fails on a project that has no track.
 */
const clipes = (pagina: Page) => pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes.length);
const noInicio = (pagina: Page) => pagina.isVisible('#inicio');

/** An edit that no file holds yet, and the home screen over it. */
async function comTrabalhoAberto(pagina: Page): Promise<void> {
  // The clip is moved to 3 after the project is in place, so 3 is the start by which the tests
  // recognise this work later on. The last wait is needed because the click may return before the
  // cards are drawn.
  await porProjeto(pagina, await comUmClipe());
  await mover(pagina, 3);
  await pagina.click('#topo-logo');
  await pagina.locator('#ini-grade').waitFor();
}

before(async () => {
  await gravarDeFora('aula', { formato: '16:9' });
  // A lone brace can't be parsed as JSON, so this project has a name and a time but nothing else
  // that could be told of it.
  await writeFile(arquivoDe('estragado'), '{');
  // The clocks of some disks tick too seldom to tell which is the newer one.
  const depois = new Date(Date.now() + 1000);
  // One second ahead of now puts the damaged file before "aula" in a list that shows the newest
  // first.
  await utimes(arquivoDe('estragado'), depois, depois);
});

test('the app opens on the home screen, a browser only on request, and a named project on itself', async (t) => {
  // Turned into text here, since localStorage holds nothing but strings and the page gets it ready
  // to store.
  const rascunho = JSON.stringify({ quando: Date.now(), nome: 'ontem', projeto: await comUmClipe('ontem') });
  // The last column names which of the two elements has to be visible: the card for continuing, or
  // the veil. An empty string means neither of them.
  const casos: [endereco: string, noAplicativo: boolean, aVista: string][] = [
    ['modo=estudio', true, '#ini-continuar'],
    ['modo=estudio&projeto=aula', true, ''],
    ['inicio=1', false, '#ini-continuar'],
    ['inicio=1&modo=estudio', false, '#veu'],
    ['inicio=1&projeto=aula', false, ''],
  ];
  for (const [endereco, noAplicativo, aVista] of casos) {
    const pagina = await abrirPagina(t, {
      endereco,
      // Both scripts have to be in place before the page loads, as the choice of the first screen
      // is made from what they leave behind.
      async antes(nova) {
        if (noAplicativo) await nova.addInitScript(PONTE);
        // The draft goes in as an argument, because the function runs in the browser and can't see
        // the variables of this test.
        await nova.addInitScript((texto) => localStorage.setItem('quobrin.rascunho:ontem', texto), rascunho);
      },
    });
    // An element that can't be seen leaves an empty string, so the joined text equals the expected
    // selector. Were both visible, the text would be "#ini-continuar#veu", which fits no case.
    const vistos = ['#ini-continuar', '#veu'].map(async (um) => ((await pagina.isVisible(um)) ? um : ''));
    assert.equal((await Promise.all(vistos)).join(''), aVista, endereco);
  }
});

test('the list shows what the engine knows of each project, and asks for covers near the view', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'inicio=1', errosEsperados: /40[34].*thumb/ });
  // Names and details come as one flat list in page order: name, details, next name, next details.
  const cartoes = () => textos(pagina, '.ini-cartao[data-arquivo] > :is(b, small)');
  // The damaged project is still listed, with its day as the only detail, while "aula" also shows
  // its shape and length.
  assert.deepEqual(await cartoes(), ['estragado', 'hoje', 'aula', '16:9 · 0:01 · hoje']);
  assert.equal(await pagina.isVisible('#ini-continuar'), false);

  // Project 0 alone is upright and project 1 alone is a model, so one card is enough to check
  // either. Months count from 0, which makes the date 05/03, and 59.5 seconds must round up to
  // 1:00 and not to 0:60.
  const projetos = Array.from({ length: 300 }, (_, i) => ({
    nome: `n${i}`,
    arquivo: `/p/${i}.qbrn.json`,
    quando: new Date(2020, 2, 5).getTime(),
    modelo: i === 1,
    formato: i ? '1:1' : '9:16',
    duracao: 59.5,
    clipes: 1,
    capa: `/v/${i}.mp4`,
  }));
  let [capas, juntas, maisJuntas] = [0, 0, 0];
  // A request counts as open until the frames have passed. Without that wait, one could be
  // answered before the next arrives, and the highest number at a time would say nothing.
  await pagina.route('**/api/thumb?*', async (rota) => {
    capas++;
    maisJuntas = Math.max(maisJuntas, ++juntas);
    await quadros(pagina);
    juntas--;
    await rota.fulfill({ status: 403 });
  });
  // The handler reads the array anew at each request, so removing entries from it further down
  // changes the next answer.
  await pagina.route('**/api/projetos', (rota) => rota.fulfill({ json: { projetos } }));
  await pagina.evaluate(() => window.QINICIO.pintar());
  assert.deepEqual((await cartoes()).slice(0, 4), [
    'n0',
    '9:16 · 1:00 · 05/03',
    'n1',
    '1:1 · 1:00 · 05/03 · modelo',
  ]);
  // Counting from 0, this is the eleventh card without a cover. Waiting for it makes sure that a
  // good number of requests has been answered before they are counted.
  await pagina.locator('.sem-capa').nth(10).waitFor();
  assert.ok(capas < 100 && maisJuntas <= 3, `${capas} covers, ${maisJuntas} at a time`);

  await pagina.click('.formatos [data-v="9:16"]');
  assert.deepEqual(await cartoes(), ['n0', '9:16 · 1:00 · 05/03']);
  // The last project of that format is gone.
  projetos.shift();
  // With n0 gone, the chosen 9:16 would filter everything away. The choice must fall back to
  // "recentes" when the list is read again.
  await pagina.click('.ini-lado [data-id="projetos"]');
  await pagina.locator('.formatos > .on[data-v="recentes"]').waitFor();
  // Emptied in place, because the route holds on to this same array.
  projetos.length = 0;
  await pagina.click('.ini-lado [data-id="projetos"]');
  await pagina.locator('.formatos').waitFor({ state: 'hidden' });
  // With no project left, the two cards that begin something new still stand there.
  assert.deepEqual(await textos(pagina, '.ini-cartao > b'), ['Começar do zero', 'Do tema ao vídeo']);
});

test('nothing is done to the project behind the screen: a command by name shows the editor first', async (t) => {
  const pagina = await abrirPagina(t, { antes: (nova) => nova.addInitScript(PONTE) });
  // With the bridge in place the app begins on its home screen, so the editor has to be shown
  // before work can be put into it.
  await pagina.click('.ini-lado [data-id="editor"]');
  await comTrabalhoAberto(pagina);
  // Selected on purpose: otherwise duplicating would have nothing to act on, and the check below
  // would pass for the wrong reason.
  await pagina.evaluate(() => window.selecionar({ trilha: 'v1', tipo: 'clipe', indice: 0 }));
  await pagina.click('.ini-corpo', { position: { x: 5, y: 200 } });
  // Undo would take the start away from 3, and duplicating or cutting would raise the number of
  // clips above 1. Escape must not close the screen either.
  await teclar(pagina, 'Control+z', 'Control+d', 's', 'Escape');
  for (const comando of ['desfazer', 'duplicar']) await pagina.evaluate(`doMenu('${comando}')`);
  assert.deepEqual(
    [await clipes(pagina), (await naPagina(pagina)).inicio, await noInicio(pagina)],
    [1, 3, true],
  );

  const portas: Record<string, () => Promise<unknown>> = {
    async paleta() {
      await teclar(pagina, 'Control+k');
      await pagina.fill('#paleta-campo', 'duplicar');
      await teclar(pagina, 'Enter');
    },
    voz: () => pagina.evaluate(() => window.QVOZ_EXECUTAR_TEXTO('duplicar')),
    menu: () => pagina.evaluate("doMenu('excluir')"),
  };
  // The counts build on each other, in the order of these names: 1 clip is duplicated to 2, then
  // to 3, and a deletion brings it back to 2.
  const esperado = { paleta: 2, voz: 3, menu: 2 };
  for (const [porta, quantos] of Object.entries(esperado)) {
    // The command before has left the editor in view, so the screen is opened again for the next
    // way in.
    await pagina.evaluate(() => window.QINICIO.abrir());
    await portas[porta]!();
    await esperar(`the command by ${porta}`, async () => (await clipes(pagina)) === quantos);
    assert.equal(await noInicio(pagina), false, porta);
  }

  await pagina.click('#topo-logo');
  // A change of the hash doesn't reload the page, so the page itself has to notice the new
  // address, open the project and leave the home screen.
  await pagina.evaluate(() => {
    location.hash = 'modo=estudio&projeto=aula';
  });
  await pagina.waitForFunction(() => window.APP.projeto.nome === 'aula');
  assert.equal(await noInicio(pagina), false);
});

test('a card replaces the open work, which then stands under "Continuar", with its history while it is open', async (t) => {
  const pagina = await abrirPagina(t);
  await comTrabalhoAberto(pagina);
  // A double click on purpose: the second click must not disturb the opening that the first one
  // began.
  await pagina.dblclick('.ini-cartao[data-arquivo*="aula"]');
  await pagina.waitForFunction(() => window.APP.projeto.nome === 'aula');
  assert.deepEqual(await nosRascunhos(pagina), [3]);

  // In the first round the work comes back from its draft, at 3 and without history, and is then
  // moved to 4. In the second it was still open behind the screen, so it keeps the start 4 and its
  // one undo step.
  for (const passos of [0, 1]) {
    await pagina.click('#topo-logo');
    assert.match(await pagina.innerText('#ini-continuar'), /sem nome · 1 clipe · hoje/);
    await pagina.click('#ini-continuar');
    await pagina.locator('#inicio').waitFor({ state: 'hidden' });
    assert.equal((await naPagina(pagina)).inicio, 3 + passos);
    assert.equal(await pagina.evaluate(() => window.APP.desfazer.length), passos);
    // Not yet written as a draft when the screen opens.
    if (passos === 0) await mover(pagina, 4);
  }

  // Words alone are work too.
  await porProjeto(pagina, { trilhas: [{ tipo: 'texto', textos: [{ texto: 'oi', inicio: 0, fim: 1 }] }] });
  await pagina.click('#topo-logo');
  await pagina.click('.ini-cartao[data-arquivo*="aula"]');
  await pagina.waitForFunction(() => window.APP.projeto.nome === 'aula');
  await pagina.click('#topo-logo');
  // A film without clips is described by the number of its title cards.
  assert.match(await pagina.innerText('#ini-continuar'), /sem nome · 1 cartela · hoje/);
  await pagina.click('#ini-continuar');
  await pagina.waitForFunction(() => window.APP.projeto.trilhas[0]?.textos[0]?.texto === 'oi');
  // Two drafts remain: the clip at 4, and the film of words, which has no clip whose start could
  // be read.
  assert.deepEqual(await nosRascunhos(pagina), [4, undefined]);
});

test('films that were never saved are all found again, each by its own card', async (t) => {
  const pagina = await abrirPagina(t);
  // Each begins by another way, and none of them asks anything.
  const novos = [
    () => pagina.click('#ini-zero'),
    async () => {
      await pagina.click('.ini-lado [data-id="editor"]');
      await pagina.evaluate(() => window.dialogoProjeto());
      await pagina.click('.dlg-pe >> text="Novo"');
    },
  ];
  // The third film has no entry in the list of beginnings, hence the optional call: it stays open
  // when the page is left.
  for (const [i, inicio] of [3, 5, 7].entries()) {
    await pagina.click('#lista-esq .item:has-text("filme")');
    await esperar('the clip', async () => (await clipes(pagina)) === 1);
    await mover(pagina, inicio);
    await pagina.click('#topo-logo');
    await novos[i]?.();
    // Without this wait, the next clip could still land in the film before.
    if (novos[i]) await esperar('the new project', async () => (await clipes(pagina)) === 0);
  }
  // Leaving with unsaved work may raise a question, and with a listener in place Playwright waits
  // for an answer. The new query forces a real load, which a change of the hash alone would not.
  pagina.on('dialog', (pergunta) => void pergunta.accept());
  await pagina.goto(`${new URL(pagina.url()).origin}/?de-novo#inicio=1`);
  await pronta(pagina);

  // The newest film stands under "Continuar", so two cards are left, the newer one first. The clip
  // lasts two seconds: a start of 5 gives 0:07, and a start of 3 gives 0:05.
  const soltos = pagina.locator('.ini-cartao', { hasText: 'não salvo' });
  assert.deepEqual(await soltos.locator('small').allTextContents(), [
    '9:16 · 0:07 · hoje · não salvo',
    '9:16 · 0:05 · hoje · não salvo',
  ]);
  await soltos.locator('img[src*="filme"]').nth(1).waitFor();
  const achados = [];
  for (const qual of ['#ini-continuar', '.ini-cartao:has-text("0:07")', '.ini-cartao:has-text("0:05")']) {
    await pagina.click(qual);
    await pagina.locator('#inicio').waitFor({ state: 'hidden' });
    achados.push((await naPagina(pagina)).inicio);
    await pagina.click('#topo-logo');
    await pagina.locator('#ini-grade').waitFor();
  }
  // Opened newest first, the films answer 7, 5 and 3, and the three drafts are still stored
  // afterwards, neither lost nor doubled.
  assert.deepEqual(
    [achados, await nosRascunhos(pagina)],
    [
      [7, 5, 3],
      [3, 5, 7],
    ],
  );
});

test('a film stands once on the screen, whatever became of its file', async (t) => {
  // Has a file of its own, as this test moves it away and would spoil "aula" for the others.
  await gravarDeFora('levado');
  const pagina = await abrirPagina(t, { endereco: 'projeto=levado', errosEsperados: /404.*versao/ });
  pagina.on('dialog', (pergunta) => void pergunta.accept());
  // Answers one entry for each button that names the film, so a film shown twice gives two entries
  // and fails the comparison.
  const ondeEsta = async (): Promise<string[]> => {
    // A slow machine may take longer than the three seconds for which the screen waits for a disk.
    await esperar('the screen to open without losing its patience', () =>
      pagina.evaluate(async () => {
        const antes = performance.now();
        await window.QINICIO.abrir();
        return performance.now() - antes < 3000;
      }),
    );
    // A button with an id is told by that id. A card is told by its text without the first part:
    // "levado9:16 · 0:02 · hoje" becomes "0:02 · hoje".
    return pagina
      .locator('#inicio button', { hasText: 'levado' })
      .evaluateAll((achados) =>
        achados.map(({ id, textContent }) => id || textContent!.split(' · ').slice(1).join(' · ')),
      );
  };
  const abrirDeNovo = async (): Promise<void> => {
    await pagina.goto(`${new URL(pagina.url()).origin}/?${Math.random()}#inicio=1`);
    await pronta(pagina);
  };
  // An edit that is on its way into the file when the screen opens.
  await mover(pagina, 1);
  // The start 1 and one second of clip make 0:02, and the single entry shows that the draft isn't
  // offered beside the file.
  assert.deepEqual(await ondeEsta(), ['0:02 · hoje']);
  // By the second, the page has read its own write: a look asks for the time first, then for the content.
  await olhadas(pagina, 2);

  // Moved away and saved again, once by each of two sessions: its draft stays stored, as the file may come back.
  await pagina.click('.ini-lado [data-id="editor"]');
  for (const inicio of [3, 4]) {
    // Renamed in the first round only. The second round edits the film in the page that was loaded
    // anew.
    if (inicio === 3) await rename(arquivoDe('levado'), `${arquivoDe('levado')}.antigo`);
    await mover(pagina, inicio);
    assert.deepEqual(await ondeEsta(), [`0:0${inicio + 1} · hoje`]);
    // One draft with the latest start: the second session replaces what the first one stored and
    // adds none.
    assert.deepEqual(await nosRascunhos(pagina), [inicio]);
    await abrirDeNovo();
    assert.deepEqual(await ondeEsta(), [`0:0${inicio + 1} · hoje`]);
    await pagina.click('.ini-cartao:has-text("levado")');
    await pagina.waitForFunction(() => window.APP.projeto.nome === 'levado');
  }

  // The window was closed before the last edit had reached the file.
  await semAutosave(pagina);
  await mover(pagina, 6);
  await abrirDeNovo();
  // The id alone: what is under "Continuar" is newer than the file, and the card of the file is
  // not shown beside it.
  assert.deepEqual(await ondeEsta(), ['ini-continuar']);
  await pagina.unrouteAll();
  await pagina.click('#ini-continuar');
  await pagina.locator('#inicio').waitFor({ state: 'hidden' });
  // The screen is opened first and the disk read after it, by which time the continued edit has to
  // be in the file.
  assert.deepEqual([await ondeEsta(), await noDisco('levado')], [['0:07 · hoje'], { inicio: 6, grao: 0 }]);
});

test('a shape that was chosen stays when the first picture arrives', async (t) => {
  // 64 by 36 is 16:9, a shape that differs from those chosen below, so a film that wrongly follows
  // its picture gives itself away.
  await nosVideos(video({ largura: 64, altura: 36 }), 'deitado.mp4');
  const pagina = await abrirPagina(t);
  const projeto = () =>
    pagina.evaluate(() => {
      const { nome, formato, destino } = window.APP.projeto;
      return [nome, formato, destino];
    });
  // The shape may change when the clip arrives, so the project is read after that and not right
  // after the click.
  const aoChegar = async () => {
    await pagina.click('#lista-esq .item:has-text("deitado")');
    await esperar('the clip', async () => (await clipes(pagina)) === 1);
    return projeto();
  };
  await comTrabalhoAberto(pagina);
  await pagina.click('#ini-novo');
  // The form takes the focus into its name field, and Escape gives it back to the button that
  // opened it. That is why Enter alone opens the form again.
  await focoEm(pagina, '#ini-nome');
  await teclar(pagina, 'Escape');
  await focoEm(pagina, '#ini-novo');
  await teclar(pagina, 'Enter');
  await pagina.click('.opcoes > :has-text("Feed")');
  await pagina.fill('#ini-nome', ' pão ');
  await pagina.click('#ini-criar');
  // The new film is empty and in the editor, although the work before it had one clip.
  assert.deepEqual([await noInicio(pagina), await clipes(pagina)], [false, 0]);
  // The spaces around the name are gone, and 4:5 has outlived a picture of 16:9.
  assert.deepEqual(await aoChegar(), ['pão', '4:5', 'instagram']);

  // Without a choice of the person's, the picture says what the shape is.
  await pagina.click('#topo-logo');
  await pagina.click('#ini-zero');
  // An untouched film starts as 9:16, and the check after it sees the same film turn to 16:9 with
  // its picture.
  assert.deepEqual(await projeto(), ['', '9:16', null]);
  assert.deepEqual(await aoChegar(), ['', '16:9', null]);

  // What was chosen in the editor stays, also with an empty film that is saved and opened again.
  await pagina.click('#topo-logo');
  await pagina.click('#ini-zero');
  await pagina.click('#topo-formato');
  await pagina.click('[data-escolha="1:1"]');
  // The film goes through its file without a single clip, so the fact that its shape was chosen
  // has to survive saving and opening.
  await pagina.evaluate(async () => {
    window.APP.projeto.nome = 'quadrado';
    await window.salvarProjeto();
    await window.abrirProjeto(window.APP.arquivoProjeto);
  });
  assert.deepEqual(await aoChegar(), ['quadrado', '1:1', null]);

  // The chosen destination is remembered, and a key creates at once.
  await pagina.click('#topo-logo');
  await pagina.click('#ini-novo');
  await teclar(pagina, 'Enter');
  // Nothing was picked this time: 4:5 and its destination come from the film made earlier, but the
  // name does not.
  assert.deepEqual(await projeto(), ['', '4:5', 'instagram']);
});
