/*
 * Works the cutting tool of the timeline by key and pointer. Each test starts from
 * `abrirFerramenta`, with the span open from 1 s to 3 s, and then reads back where the pieces
 * start, the texts of the two handles and the names of the undo steps. Only Enter on a real span
 * may change the film, so the tests look as much for an empty history as for the cut itself.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { video } from '../midia.ts';
import { arrastar } from './mao.ts';
import { abrirPagina, nosVideos, passos, porProjeto, quadros } from './pagina.ts';

/**
 * The second number of a point for `arrastar`; the first is a time in seconds on the timeline.
 */
const NO_VIDEO = 60;

/** Five seconds of a picture, its linked sound and a caption; the tool is open from 1 s to 3 s. */
async function abrirFerramenta(t: TestContext): Promise<Page> {
  const pagina = await abrirPagina(t);
  // Picture and sound share the group, so a drag on one has to take the other along. The caption
  // has none and stays where it is.
  const clipes = [{ caminho: await nosVideos(video({ segundos: 5 }), 'filme.mp4'), saida: 5, grupo: 'g' }];
  await porProjeto(pagina, {
    trilhas: [
      { id: 'v1', clipes },
      { id: 'a1', tipo: 'audio', clipes },
      { id: 't1', tipo: 'texto', textos: [{ texto: 'oi', inicio: 2, fim: 5 }] },
    ],
  });
  await arrastar(pagina, [4, NO_VIDEO]);
  // The cursor has to stand at 1 s before the tool opens, for the span to begin there.
  await pagina.evaluate(() => window.QTL.cursor(1));
  await pagina.click('#f-trecho');
  return pagina;
}

/**
 * Clips come before texts, and a bar parts the tracks: "0.0 1.0 | 1.0" is two pieces on the first
 * and one on the second. Both lists are spread, so each must exist even when empty.
 */
const inicios = (pagina: Page) =>
  pagina.evaluate(() =>
    window.APP.projeto.trilhas
      .map(({ clipes, textos }) => [...clipes, ...textos].map(({ inicio }) => inicio.toFixed(1)).join(' '))
      .join(' | '),
  );
const alcas = (pagina: Page) =>
  pagina.evaluate(() =>
    ['#tt-a', '#tt-b'].map((id) => document.querySelector(id)!.ariaValueText).join(' – '),
  );

test('a span leaves all tracks in one step, and the pieces after it still move together', async (t) => {
  const pagina = await abrirFerramenta(t);
  assert.equal(await pagina.textContent('#tt-dur'), '−2,0 s');
  // With the span already open, the cursor moves away from it. Enter must still cut from 1 s to 3
  // s and bring the cursor back to 1 s.
  await pagina.evaluate(() => window.QTL.cursor(4));
  await pagina.keyboard.press('Enter');
  // The clip of 5 s becomes 0 to 1 and 3 to 5, and the second piece closes up to 1 s. The caption
  // from 2 s to 5 s loses its first second and also starts at 1 s.
  assert.equal(await inicios(pagina), '0.0 1.0 | 0.0 1.0 | 1.0');
  assert.equal(await pagina.textContent('#aviso'), 'trecho de 2,0 s fora');
  assert.deepEqual(await pagina.evaluate(() => [window.QTL.cursor(), window.QTRECHO.aberto()]), [1, false]);
  assert.deepEqual(await passos(pagina), ['tirar trecho']);

  // Taken at 2 s and let go at 2.5 s, the later piece goes from 1.0 to 1.5.
  await arrastar(pagina, [2, NO_VIDEO], [2.2, NO_VIDEO], [2.5, NO_VIDEO]);
  assert.equal(await inicios(pagina), '0.0 1.5 | 0.0 1.5 | 1.0');
  // One undo for the drag and one for the cut on all three tracks.
  await pagina.keyboard.press('Control+z');
  await pagina.keyboard.press('Control+z');
  assert.equal(await inicios(pagina), '0.0 | 0.0 | 2.0');

  await pagina.evaluate(() => {
    for (const trilha of window.APP.projeto.trilhas) trilha.trancada = true;
    window.QTRECHO.abrir();
  });
  await pagina.keyboard.press('Enter');
  assert.equal(await pagina.textContent('#aviso'), 'trilha trancada — clique no cadeado para destrancar');

  // Whoever works on another part of the film sees the handles all the same.
  const vista = await pagina.evaluate(() => {
    window.QTL.cursor(1);
    // Only 4 s to 5 s is in view, so opening the tool has to bring both 1 s and 3 s onto the
    // canvas.
    window.QTL.enquadrar(4, 5);
    window.QTRECHO.abrir();
    return [window.QTL.px(1) >= 0, window.QTL.px(3) <= document.querySelector('#tl-canvas')!.clientWidth];
  });
  assert.deepEqual(vista, [true, true]);
});

test('the handles go by key and by pointer, never past each other, and follow the zoom', async (t) => {
  const pagina = await abrirFerramenta(t);
  // Each row goes on from the one before. The end handle has the focus at first and moves by 0.1
  // s; with Shift it goes further and stops at the film's end, 5.0 s. Shift+Tab changes to the
  // start handle, which stops at 0.
  const teclas = [
    ['ArrowRight', '1,0 s – 3,1 s'],
    ['Shift+ArrowRight Shift+ArrowRight', '1,0 s – 5,0 s'],
    ['Shift+Tab Shift+ArrowLeft ArrowLeft', '0,0 s – 5,0 s'],
  ] as const;
  for (const [sequencia, fica] of teclas) {
    for (const tecla of sequencia.split(' ')) await pagina.keyboard.press(tecla);
    assert.equal(await alcas(pagina), fica);
  }
  await arrastar(pagina, [5, NO_VIDEO], [2, NO_VIDEO]);
  // Pulled towards 4 s, the start handle stops 0.1 s before the end one, at 1.9 s.
  await arrastar(pagina, [0.01, NO_VIDEO], [4, NO_VIDEO]);
  assert.equal(await alcas(pagina), '1,9 s – 2,0 s');

  await pagina.evaluate(() => window.QTL.enquadrar(1.5, 2.5));
  // The handle must be drawn at its new place first, or the pointer would miss it at 2 s.
  await quadros(pagina);
  await arrastar(pagina, [2, NO_VIDEO], [2.4, NO_VIDEO]);
  assert.equal(await alcas(pagina), '1,9 s – 2,4 s');
  assert.deepEqual(await passos(pagina), []);
});

test('Enter removes nothing where it means something else', async (t) => {
  const pagina = await abrirFerramenta(t);
  const casos: [onde: string, fazer: () => Promise<unknown>, aberto: boolean][] = [
    ['a field', () => pagina.press('#e-busca', 'Enter'), true],
    ['Escape in a field', () => pagina.press('#e-busca', 'Escape'), false],
    ['Cancelar', () => pagina.press('#tt-cancelar', 'Enter'), false],
    ['an empty span', () => apos(() => window.QTRECHO.alcas(1, 1.04)), true],
    ['another screen', () => apos(() => window.trocarModo('texto')), true],
  ];
  // Called only from the loop below, so the table above may name it already.
  const apos = (preparar: () => unknown) =>
    pagina.evaluate(preparar).then(() => pagina.keyboard.press('Enter'));
  for (const [onde, fazer, aberto] of casos) {
    // Some rows close the tool, so each one opens it again.
    await pagina.evaluate(() => window.QTRECHO.abrir());
    await fazer();
    assert.equal(await pagina.evaluate(() => window.QTRECHO.aberto()), aberto, onde);
    assert.deepEqual(await passos(pagina), [], onde);
  }

  await porProjeto(pagina, {});
  await pagina.evaluate(() => window.QTRECHO.abrir());
  assert.equal(await pagina.evaluate(() => window.QTRECHO.aberto()), false);
  assert.equal(await pagina.textContent('#aviso'), 'Coloque um vídeo na linha do tempo primeiro');
});

test('Escape takes away what covers the tool before the tool', async (t) => {
  const pagina = await abrirFerramenta(t);
  const coberturas: [abrir: () => Promise<unknown>, vista: string][] = [
    [() => pagina.click('#topo-formato'), '#menu-formatos'],
    [() => pagina.click('#m-editar'), '#dialogo'],
    [() => pagina.click('#t-tela-cheia'), '.palco-cheio'],
  ];
  // One Escape closes the cover alone. The tool stays open for the next round, and the last
  // Escape, with nothing over it, closes the tool.
  for (const [abrir, vista] of coberturas) {
    await abrir();
    await quadros(pagina);
    assert.ok(await pagina.isVisible(vista), vista);
    await pagina.keyboard.press('Escape');
    assert.equal(await pagina.isVisible(vista), false, vista);
    assert.equal(await pagina.evaluate(() => window.QTRECHO.aberto()), true, vista);
  }
  await pagina.keyboard.press('Escape');
  assert.equal(await pagina.evaluate(() => window.QTRECHO.aberto()), false);
});
