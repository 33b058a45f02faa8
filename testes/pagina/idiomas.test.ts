// The interface in other languages, with tables made here: each text in another language is "xx:" and itself.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { textosMarcados } from '../textos-marcados.ts';
import { porEdicao } from './cromo.ts';
import { abrirPagina, bancada } from './pagina.ts';

const TABELA_INGLESA = '**/en-*.js';

test('every language and back: each text is restored, and what a person wrote never changes', async (t) => {
  const chaves = await textosMarcados();
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  // All of these are texts of the interface too.
  await pagina.evaluate(() => {
    // If translation went by the words alone, it would change these too, since they are keys of
    // the tables.
    const { projeto } = window.APP;
    projeto.nome = 'Exportar';
    projeto.trilhas[0]!.nome = 'Fala';
    projeto.trilhas[2]!.textos[0]!.texto = 'Desfazer';
    document.querySelector('#r-receita h2')!.textContent = 'Clipe';
    window.selecionar({ trilha: 't', tipo: 'texto', indice: 0 });
    window.redesenhar();
  });
  // The list of cards, because a card's own panel waits for the system's voices.
  await pagina.getByRole('button', { name: 'modelos de legenda' }).click();
  await pagina.evaluate(() => {
    window.QGAL.TIPOS.looks.aplicar('vivido');
    window.QTRECHO.abrir();
    // Neither the default nor a text: it shows whether painting the select in another language
    // loses the choice.
    document.querySelector<HTMLSelectElement>('#r-resolucao')!.value = '2k';
  });
  // What the person wrote or chose, in fixed order: first what stands in elements as text, then
  // the values of fields, which are not text nodes.
  const dela = () =>
    pagina.evaluate(() => [
      ...['#topo-nome', '#r-receita h2', '.cabeca .nome'].map(
        (um) => document.querySelector(um)?.textContent,
      ),
      ...['#inspetor textarea', '#r-resolucao'].map(
        (um) => document.querySelector<HTMLTextAreaElement | HTMLSelectElement>(um)?.value,
      ),
    ]);
  const antes = { textos: await textosDaPagina(pagina), projeto: await projetoDe(pagina) };
  // What a key says of its meaning is for the tables.
  assert.doesNotMatch(antes.textos.join('\n'), /‖/);

  await pagina.evaluate((todas) => {
    // Portuguese gets no table, because its texts are the keys themselves. In English, Exportar
    // becomes en:Exportar, so a glance at the prefix tells whether a text was translated and into
    // what.
    for (const idioma of Object.keys(window.QI18N.IDIOMAS))
      if (idioma !== 'pt')
        Object.assign(window.QI18N_DIC, {
          [idioma]: Object.fromEntries(todas.map((chave) => [chave, `${idioma}:${chave}`])),
        });
  }, chaves);
  // The languages follow one another without Portuguese in between. Each change starts from
  // translated texts such as en:Exportar, which are no keys, so the page must still know the
  // original of each.
  for (const idioma of ['en', 'es', 'fr', 'de', 'it', 'ja', 'ko', 'zh', 'id']) {
    await mudarPara(pagina, idioma);
    assert.equal(await pagina.textContent('#topo-exportar'), `${idioma}:Exportar`);
    assert.equal(await pagina.getAttribute('#b-paleta', 'title'), `${idioma}:Buscar função · ${K}`);
    assert.deepEqual(await dela(), ['Exportar', 'Clipe', 'Fala', 'Desfazer', '2k']);
    const desfazer = await pagina.getAttribute('#t-desfazer', 'title');
    // The step was labelled while the page was Portuguese, yet its title has to be translated part
    // by part: the action, the kind of step and the name of the look.
    assert.match(desfazer!, new RegExp(`${idioma}:Desfazer.+${idioma}:look.+${idioma}:Vívido`));
    // Whatever still equals a key exactly was left untranslated. Only the person's three texts may
    // be among them. Desfazer is missing from the list because it is the value of a field, which
    // the walk doesn't read.
    const emPortugues = (await textosDaPagina(pagina)).filter((texto) => chaves.includes(texto.trim()));
    assert.deepEqual([...new Set(emPortugues)], ['Exportar', 'Clipe', 'Fala']);
  }
  await mudarPara(pagina, 'pt');
  assert.deepEqual(await textosDaPagina(pagina), antes.textos);
  assert.equal(await projetoDe(pagina), antes.projeto);
});

test('the stored language is there from the first text on, and Portuguese where its table is missing', async (t) => {
  const { motor } = await bancada();
  // The language is stored in the engine and outlives the page, so it is put back even if the test
  // fails.
  t.after(() => motor.pedir('/api/config', { idioma: 'pt' }));
  await motor.pedir('/api/config', { idioma: 'en' });
  const body = 'export const TABELA = { Estúdio: "Studio", pronto: "ready" }';
  const pagina = await abrirPagina(t, {
    // The route is set before the page loads, as the table is fetched during the start.
    antes: (nova) =>
      nova.route(TABELA_INGLESA, (rota) => rota.fulfill({ contentType: 'text/javascript', body })),
  });
  assert.deepEqual(await vistos(pagina), ['en', 'Studio', 'ready']);

  const semTabela = await abrirPagina(t, {
    antes: (nova) => nova.route(TABELA_INGLESA, (rota) => rota.abort()),
    errosEsperados: /en\.ts não carregou|ERR_FAILED/,
  });
  // The language stays en although its table failed to load. Just the texts fall back to their
  // Portuguese keys.
  assert.deepEqual(await vistos(semTabela), ['en', 'Estúdio', 'pronto']);
});

/**
 * Declared below its use, which works because the test reads it after an await, when the whole
 * module has run.
 */
const K = process.platform === 'darwin' ? '⌘K' : 'Ctrl+K';

function mudarPara(pagina: Page, idioma: string): Promise<void> {
  return pagina.evaluate((codigo) => {
    window.QI18N.definirIdioma(codigo);
    window.aplicarIdiomaNaTela();
  }, idioma);
}

function vistos(pagina: Page): Promise<(string | null | undefined)[]> {
  return pagina.evaluate(() => [
    document.documentElement.lang,
    ...['#modos .on', '#estado'].map((um) => document.querySelector(um)?.textContent),
  ]);
}

function projetoDe(pagina: Page): Promise<string> {
  return pagina.evaluate(() => JSON.stringify(window.APP.projeto));
}

/** All that the page writes, shown or not, in its order. What proxies and preview say of their progress, and the toast, move on by themselves. */
function textosDaPagina(pagina: Page): Promise<string[]> {
  return pagina.evaluate(() => {
    // The walk goes in document order and gives an element's attributes before the texts inside
    // it, so two lists from the same page can be compared entry by entry.
    const passeio = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
    const textos: string[] = [];
    const andamento = [...document.querySelectorAll('#chip-proxies, #palco-vazio, #aviso')];
    for (let no = passeio.nextNode(); no; no = passeio.nextNode())
      if (andamento.some((um) => um.contains(no))) continue;
      else if (no instanceof Element)
        textos.push(...['title', 'placeholder', 'aria-label'].flatMap((nome) => no.getAttribute(nome) ?? []));
      else textos.push(no.nodeValue ?? '');
    return textos;
  });
}
