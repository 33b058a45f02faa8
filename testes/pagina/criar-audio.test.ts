// The library's audio tab, on a machine without the local audio engine.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirPagina, porProjeto } from './pagina.ts';

test('the tab finds or makes a card to narrate, and each tool says why it cannot run', async (t) => {
  const pagina = await abrirPagina(t);
  // Puts the needle at a time, asks for narration and returns the text of the card that the page
  // chose. An empty text means that it made a new one.
  const narrarEm = async (agulha: number) => {
    await pagina.evaluate((s) => window.QTL.cursor(s), agulha);
    await pagina.click('#ca-narrar');
    return pagina.inputValue('#cartela-texto');
  };
  const textos = [
    { texto: 'um', inicio: 0, fim: 2 },
    { texto: 'dois', inicio: 2, fim: 4 },
    // Somebody says it already.
    { texto: 'três', inicio: 4, fim: 9, _ouvidaEm: 'a.mp4' },
  ];
  await porProjeto(pagina, { trilhas: [{ id: 't', tipo: 'texto', textos }] });
  await pagina.click('#abas-esq [data-aba=audio]');
  // The second call still gives "um" although its needle stands on "dois", because the selected
  // card goes before the needle.
  assert.deepEqual([await narrarEm(1), await narrarEm(2)], ['um', 'um']);
  const semSelecao = () => pagina.evaluate(() => window.selecionar(null));
  await semSelecao();
  // Without a selection the needle decides. At 2 s one card ends and the next begins, and the one
  // that begins is taken.
  assert.equal(await narrarEm(2), 'dois');
  await semSelecao();
  // The card under 5 s is already spoken, so a blank one is made.
  assert.equal(await narrarEm(5), '');
  const nova = await pagina.evaluate(() => {
    // Index 3 is the card after the three given. It starts at the needle, lasts 3 s and has the
    // focus, and it is the single step in the history, so choosing the existing cards added none.
    const { inicio, fim } = window.APP.projeto.trilhas.flatMap((trilha) => trilha.textos)[3]!;
    return [inicio, fim, document.activeElement?.id, window.APP.desfazer.map(({ rotulo }) => rotulo)];
  });
  assert.deepEqual(nova, [5, 8, 'cartela-texto', ['nova cartela']]);
  // The message that names macOS is expected on Linux, where the narration controls must all be
  // disabled.
  if (process.platform === 'linux') {
    await pagina.locator('.narrar-estado.erro', { hasText: /macOS/ }).waitFor();
    assert.equal(await pagina.locator('.narrar :is(select, .botao):enabled').count(), 0);
  }

  await pagina.click('#ca-trilha');
  await pagina.locator('.dlg-erro', { hasText: 'quobrin-audio' }).waitFor();
  assert.ok(await pagina.isDisabled('#tri-criar'));
  // The first dialog is closed so that it does not cover the next button.
  await pagina.keyboard.press('Escape');
  await pagina.click('#ca-clonar');
  await pagina.locator('.dlg-estado.erro', { hasText: 'quobrin-audio' }).waitFor();
});
