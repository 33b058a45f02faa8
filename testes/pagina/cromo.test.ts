// The chrome around the desk: screens, tab rows, tool bar, drawer, format button and recipes.

import assert from 'node:assert/strict';
import { copyFile } from 'node:fs/promises';
import { join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../esperar.ts';
import { pastaDeTeste } from '../midia.ts';
import { clicarNaTimeline, focoEm, porEdicao, textos } from './cromo.ts';
import { abrirPagina, porProjeto, quadros } from './pagina.ts';

test('each mode shows its screen, and the desk comes back with the whole edit fitted', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=texto' });
  await porEdicao(pagina);
  // The ids are listed in the order of the document, and each list has to be complete: an extra
  // visible screen fails as much as one that is absent. The director's button is what sets the
  // studio apart from the simple mode.
  const casos = [
    ['Rápido', ['tela-rapido']],
    ['Texto', ['tela-texto']],
    ['Simples', ['tela-estudio', 'tl']],
    ['Estúdio', ['tela-estudio', 'tl', 'b-diretor']],
  ] as const;
  for (const [nome, ids] of casos) {
    await pagina.locator('#modos').getByText(nome).click();
    const vistos = pagina.locator(':is(.tela, #tl, #b-diretor):visible');
    assert.deepEqual(await vistos.evaluateAll((todos) => todos.map(({ id }) => id)), ids);
    assert.deepEqual(await textos(pagina, '#modos .on[aria-selected=true]'), [nome]);
  }
  await quadros(pagina, 3);
  const { width } = (await pagina.locator('#tl-canvas').boundingBox())!;
  // The edit lasts 9 s, so its end must be drawn 24 pixels before the right edge. This holds only
  // once the timeline has been laid out again, hence the three frames of waiting.
  assert.equal(await pagina.evaluate(() => Math.round(window.QTL.px(9))), width - 24);
  assert.equal(await pagina.textContent('#t-total'), '/ 00:09.00');
});

test('the library remembers the pill of each group, and drops a list that comes late', async (t) => {
  const pagina = await abrirPagina(t);
  await pagina.click('#sub-esq [data-aba=projetos]');
  await pagina.getByText('Sem projeto salvo').waitFor();
  assert.equal(await pagina.isVisible('#nav-midia'), false);
  await pagina.click('#abas-esq [data-aba=texto]');
  assert.deepEqual(await textos(pagina, '#sub-esq button'), ['Legendas', 'Fontes']);
  await pagina.click('#sub-esq [data-aba=fontes]');

  // The promise yields a function that lets the request go. The test can so leave the tab while
  // the list is still being fetched.
  const pedido = new Promise<() => Promise<void>>((chegou) => {
    void pagina.route('**/api/projetos', (rota) => chegou(() => rota.continue()), { times: 1 });
  });
  await pagina.click('#abas-esq [data-aba=midia]');
  // The group opens on the pill that was chosen in it earlier, and not on its first one.
  assert.deepEqual(await textos(pagina, '#sub-esq .on'), ['Projetos']);
  const responder = await esperar('the request for the projects', pedido);
  await pagina.click('#abas-esq [data-aba=texto]');
  await Promise.all([
    pagina.waitForEvent('requestfinished', (r) => r.url().endsWith('/projetos')),
    responder(),
  ]);
  // The late list has arrived by now and gets three frames in which it could be drawn. The fonts
  // must still be there, as the tab that asked for the projects is no longer open.
  await quadros(pagina, 3);
  assert.equal((await textos(pagina, '#lista-esq .nome'))[0], 'Importar fonte');
});

test('a font imported by its path is listed at once, and the settings stay one record', async (t) => {
  const pagina = await abrirPagina(t);
  const arquivo = join(pastaDeTeste(), 'Minha.ttf');
  // A font of the catalogue is copied under a new name, so the file is a real font and its entry
  // can be told from the others.
  await copyFile(await pagina.evaluate(() => window.APP.catalogo!.fontes[0]!.caminho), arquivo);
  await pagina.click('#abas-esq [data-aba=texto]');
  await pagina.click('#sub-esq [data-aba=fontes]');
  await pagina.getByRole('button', { name: 'Importar fonte' }).click();
  // The path goes in as one piece of text and not key by key, so no shortcut of the page can react
  // to its letters.
  await pagina.keyboard.insertText(arquivo);
  await pagina.keyboard.press('Enter');
  await pagina.locator('#lista-esq .nome', { hasText: 'Minha' }).waitFor();
  // This compares identity and not contents. With two separate records, a change to one would not
  // be seen through the other.
  assert.ok(await pagina.evaluate(() => window.APP.config === window.APP.catalogo?.config));
});

test('a saved project is listed by its name, and opens at a click', async (t) => {
  const pagina = await abrirPagina(t);
  await porProjeto(pagina, { nome: 'Serra', formato: '16:9' });
  await pagina.keyboard.press('Control+s');
  // The save has to be finished before an empty project takes its place. The name and format seen
  // afterwards can then come only from the file.
  await pagina.waitForFunction(() => window.APP.arquivoProjeto);
  await porProjeto(pagina, {});
  await pagina.click('#sub-esq [data-aba=projetos]');
  await pagina.click('#lista-esq .proj');
  await pagina.locator('#topo-nome', { hasText: 'Serra' }).waitFor();
  assert.equal(await pagina.textContent('#topo-formato span'), '16:9');
});

test('tools and inspector tab follow the selection', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await pagina.click('#t-ajustar');
  // The rows run in order, and each begins with the tab and the selection that the one before it
  // left. The first field names a tab to open beforehand, or null to keep the current one.
  const casos: [antes: string | null, trilha: number, segundo: number, aba: string, grupos: number[]][] = [
    ['saida', 0, 0.5, 'Clipe', [4, 4, 4]],
    ['cor', 0, 5.5, 'Cor', [4, 4, 4]],
    [null, 1, 2.5, 'Áudio', [4, 4, 4]],
    [null, 2, 8, 'Texto', [3, 1, 4]],
    ['clipe', 0, 3.5, 'Clipe', [1, 4]],
  ];
  for (const [antes, trilha, segundo, aba, grupos] of casos) {
    if (antes) await pagina.click(`#abas-dir [data-aba=${antes}]`);
    await clicarNaTimeline(pagina, trilha, segundo);
    assert.deepEqual(await textos(pagina, '#abas-dir .on'), [aba]);
    // The tool bar is reduced to a pattern: x for a tool with a name, a bar for a separator
    // without text. "xxx|x|xxxx" then becomes [3, 1, 4], the sizes of the groups.
    const barra = (await pagina.locator('#fer-contexto > *').allTextContents()).map((nome) =>
      nome ? 'x' : '|',
    );
    assert.deepEqual(
      barra
        .join('')
        .split('|')
        .map(({ length }) => length),
      grupos,
    );
  }
});

test('the first inspector tab follows a card that an edit takes away and an undo selects again', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await pagina.click('#t-ajustar');
  await clicarNaTimeline(pagina, 2, 8);
  // One tab is read after each key. The first undo brings the deleted card back and leaves the tab
  // as it is, and the second takes the copy away and returns to the text.
  const lidas: string[] = [];
  for (const tecla of ['Control+d', 'Delete', 'Control+z', 'Control+z']) {
    await pagina.keyboard.press(tecla);
    lidas.push(...(await textos(pagina, '#abas-dir .on')));
  }
  assert.deepEqual(lidas, ['Texto', 'Clipe', 'Clipe', 'Texto']);
});

test('a button is enabled exactly when a function names it', async (t) => {
  const pagina = await abrirPagina(t);
  const errados = await pagina.evaluate(() => {
    // The hooks that the functions declare are collected in one set. A button is then looked up by
    // its prefix and its tab name, or its id where it has none.
    const ganchos = new Set<string>(window.FUNCOES.flatMap(({ liga }) => liga));
    const filas: [seletor: string, prefixo: string][] = [
      ['#fer-contexto > button', ''],
      ['#fer-fixas > button, #tp-esq > button, #m-editar, #b-paleta, #topo-exportar, #b-diretor', 'topo:'],
      ['#col-esq [data-aba]', 'aba:esq-'],
      ['#col-dir [data-aba]', 'aba:dir-'],
    ];
    return filas.flatMap(([seletor, prefixo]) =>
      [...document.querySelectorAll<HTMLButtonElement>(seletor)]
        .filter((botao) => botao.disabled === ganchos.has(prefixo + (botao.dataset.aba ?? botao.id)))
        .map((botao) => botao.outerHTML),
    );
  });
  assert.deepEqual(errados, []);
});

test('the zoom bar sets the scale and follows the buttons', async (t) => {
  const pagina = await abrirPagina(t);
  await pagina.fill('#t-zoom', '500');
  // The label is written by the page, so waiting for it ensures that the scale has been applied
  // before the next click.
  await pagina.locator('#t-zoom[aria-valuetext="42 px/s"]').waitFor();
  await pagina.click('#t-mais');
  await pagina.locator('#t-zoom[aria-valuetext="57 px/s"]').waitFor();
  assert.equal(await pagina.inputValue('#t-zoom'), '557');
  await pagina.click('#t-menos');
  await quadros(pagina);
  // One step in and one step out must cancel out and bring the bar back to exactly 500.
  assert.equal(await pagina.inputValue('#t-zoom'), '500');
});

test('a narrow inspector shrinks its tabs step by step, and a wide one restores them', async (t) => {
  const pagina = await abrirPagina(t);
  // The classes add up as the width goes down. The last row jumps from the narrowest width to a
  // wide one, so all of them have to be taken off at once.
  const casos = [
    [280, 'compacta'],
    [200, 'compacta so-icone'],
    [90, 'compacta so-icone elide'],
    [400, ''],
  ] as const;
  for (const [largura, passos] of casos) {
    await pagina
      .locator('#col-dir')
      .evaluate(({ style }, px) => style.setProperty('width', `${px}px`), largura);
    await quadros(pagina);
    assert.equal(await pagina.getAttribute('#abas-dir', 'class'), `abas abas-dir ${passos}`.trim());
    // The tab must still be found by its name when only its icon is shown.
    assert.equal(await pagina.getByRole('tab', { name: 'Recorte' }).count(), 1);
  }
});

test('in a narrow window the library is a drawer that takes and returns the focus', async (t) => {
  const pagina = await abrirPagina(t, { largura: 900 });
  assert.equal(await pagina.isVisible('#col-esq'), false);
  await pagina.click('#b-biblioteca');
  await focoEm(pagina, '#e-importar');
  // The void keeps evaluate from waiting for whatever the dialog returns, as it is closed only by
  // the key press that follows.
  await pagina.evaluate(() => void window.abrirDialogo('Aviso', ''));
  await pagina.keyboard.press('Escape');
  // One press of Escape closes the topmost layer, so the drawer under the dialog stays open. The
  // second press closes the drawer and gives the focus back to the button that opened it.
  assert.deepEqual([await pagina.isVisible('#veu'), await pagina.isVisible('#col-esq')], [false, true]);
  await pagina.keyboard.press('Escape');
  await focoEm(pagina, '#b-biblioteca[aria-expanded=false]');

  await pagina.click('#b-biblioteca');
  // Widening the window and narrowing it again must leave the drawer closed, although it was open
  // before.
  for (const width of [1200, 900]) {
    await pagina.setViewportSize({ width, height: 900 });
    await quadros(pagina);
  }
  assert.equal(await pagina.isVisible('#col-esq'), false);

  // The inspector sends there for what is chosen by eye.
  await porEdicao(pagina);
  await pagina.click('#t-ajustar');
  await clicarNaTimeline(pagina, 0, 0.5);
  await pagina.locator('#inspetor .gal-botao').first().click();
  assert.equal(await pagina.isVisible('#col-esq .gal'), true);

  // It gives way to the keyboard's focus on a control that it covers.
  await pagina.focus('#f-cortar');
  await pagina.keyboard.press('Tab');
  assert.equal(await pagina.isVisible('#col-esq'), false);
});

test('choosing a format drops the network in one step, and a recipe sets only what it has, the marked one at once', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=rapido' });
  // Reads the format shown at the top, which belongs to the project, and then the three choices of
  // the quick screen. Comparing them together shows which of the two an action has touched.
  const ler = async () => [
    await pagina.textContent('#topo-formato span'),
    ...(await Promise.all(['formato', 'legenda', 'corte'].map((id) => pagina.inputValue(`#r-${id}`)))),
  ];
  assert.deepEqual(await ler(), ['9:16', '9:16', 'dinamica', '']);
  await porProjeto(pagina, { formato: '2:3', rede: 'pinterest' });
  await pagina.click('#topo-formato');
  assert.deepEqual(await textos(pagina, '#menu-formatos b'), [
    '9:16',
    '1:1',
    '4:5',
    '16:9',
    '21:9',
    '2.39:1',
    '2:3',
  ]);
  // The format is the one already in use, so what changes is the network, which disappears from
  // the label. A single undo brings it back.
  await pagina.click('[data-escolha="2:3"]');
  assert.deepEqual(await ler(), ['2:3', '2:3', 'dinamica', '']);
  await pagina.click('#t-desfazer');
  assert.deepEqual(await ler(), ['Pinterest · 2:3', '2:3', 'dinamica', '']);

  // The first recipe sets all three choices, and the second has none of them to set, so they stay.
  // The label at the top does not change either, as a recipe that is merely chosen leaves the
  // project alone.
  for (const receita of ['aula', 'cru']) {
    await pagina.click(`.receita[data-id=${receita}]`);
    await focoEm(pagina, `.receita.sel[data-id=${receita}]`);
    assert.deepEqual(await ler(), ['Pinterest · 2:3', '16:9', 'bloco', 'respiracao']);
  }
  assert.equal(await pagina.isDisabled('#t-desfazer'), true);
});

test('another language reaches the names that the chrome writes itself', async (t) => {
  const pagina = await abrirPagina(t);
  await pagina.evaluate(() => {
    // The test brings its own words, so it does not depend on what the dictionary contains. The
    // language is set first and then applied to the names that are already on the screen.
    Object.assign(window.QI18N.DIC.en!, {
      lâmina: 'blade',
      mão: 'hand',
      'tocar / pausar': 'play / pause',
      Espaço: 'Space',
      Dividir: 'Split',
      Cor: 'Colour',
      Leve: 'Light',
    });
    window.QI18N.definirIdioma('en');
    window.aplicarIdiomaNaTela();
  });
  const botoes = ['#t-lamina', '#t-mao', '#t-tocar', '#f-cortar', '#abas-dir [data-aba=cor]'];
  const nomes = await Promise.all(botoes.map((botao) => pagina.getAttribute(botao, 'aria-label')));
  assert.deepEqual(nomes, ['blade', 'hand', 'play / pause', 'Split', 'Colour']);
  // Only the word is translated, and the size after it stays as it is.
  assert.equal(await pagina.textContent('#e-qualidade [value=leve]'), 'Light · 540p');
});
