// The editor's keys: whom a key belongs to, and the functions that act on what is in focus.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { clicarNaTimeline, focoEm, porEdicao, teclar } from './cromo.ts';
import { abrirPagina, quadros } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

test('arrows step by frames, seconds and cuts', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  // A step back from 0.01 stops at zero. The second clip begins at 5, and 5.01 and 4.99 are less
  // than a frame away from it, so the needle counts as standing on that cut and goes on to 3 or 6.
  // Down stays put at 6, the last cut, and at 9, the end of the film.
  const casos: [de: number, tecla: string, para: string][] = [
    [0, 'ArrowRight', '00:00.04'],
    [0, 'Shift+ArrowRight', '00:01.00'],
    [0.01, 'ArrowLeft', '00:00.00'],
    [5.01, 'ArrowUp', '00:03.00'],
    [4.99, 'ArrowDown', '00:06.00'],
    // A caption begins at 7 s.
    [6, 'ArrowDown', '00:06.00'],
    [3, 'End', '00:09.00'],
    [9, 'ArrowDown', '00:09.00'],
    [3, 'Home', '00:00.00'],
  ];
  for (const [de, tecla, para] of casos) {
    // The start is handed over as an argument because the function runs in the page, where the
    // variables of the test don't exist.
    await pagina.evaluate((de) => window.QTL.cursor(de), de);
    await teclar(pagina, tecla);
    assert.equal(await pagina.textContent('#t-tempo'), para, tecla);
  }
});

test('a field and a dialog keep their keys, and the page consumes exactly those that it acts on', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await pagina.click('#t-ajustar');
  await clicarNaTimeline(pagina, 0, 5.5);
  await pagina.evaluate(() => {
    window.QTL.cursor(0.5);
    // On the window this listener runs after those of the elements below it, so it sees whether
    // they prevented the default. A chord sends one keydown for each key, and the last one
    // overwrites what its modifiers left in the attribute.
    window.addEventListener('keydown', (e) =>
      document.body.toggleAttribute('data-consumida', e.defaultPrevented),
    );
  });
  // The rows build on each other, so their order matters. The film starts with 2 clips: S cuts one
  // into 3, undo returns to 2, redo to 3. Once "b" is typed in the search field, Control+z there
  // takes back the letter and the film stays at 3. The slider holds no text, so the same keys undo
  // the cut again. In the dialog the deletion could be undone, yet the count stays at 1.
  const casos: [foco: string, tecla: string, clipes: number, consumida: boolean][] = [
    ['#tl-canvas', 'S', 3, true],
    ['#tl-canvas', 'Control+z', 2, true],
    ['#tl-canvas', 'Meta+Shift+z', 3, true],
    ['#tl-canvas', 'q', 3, false],
    // With these macOS hides the app and fills the screen.
    ['#tl-canvas', 'Meta+h', 3, false],
    ['#tl-canvas', 'Control+Meta+f', 3, false],
    // Where nothing was typed yet, there is nothing but the film to undo.
    ['#e-busca', 'Control+z', 2, true],
    ['#tl-canvas', 'Control+Shift+z', 3, true],
    ['#e-busca', 'b', 3, false],
    ['#e-busca', 'Control+z', 3, false],
    ['#e-busca', 'Backspace', 3, false],
    ['#t-zoom', 'Control+z', 2, true],
    ['#e-qualidade', 's', 2, false],
    ['#tl-canvas', 'Delete', 1, true],
    ['#dialogo button', 'Control+z', 1, false],
    ['#dialogo button', 's', 1, false],
    ['#dialogo button', 'Escape', 1, true],
    ['#e-busca', 'Control+2', 1, true],
  ];
  for (const [foco, tecla, clipes, consumida] of casos) {
    // Each dialog row opens its own dialog, since Escape closes it. With void the promise is
    // dropped: evaluate would otherwise wait for an answer to the dialog that only a later key can
    // give.
    if (foco.startsWith('#dialogo')) await pagina.evaluate(() => void window.abrirDialogo('Aviso', ''));
    await pagina.press(foco, tecla);
    const visto = await pagina.evaluate(() => [
      window.APP.projeto.trilhas[0]!.clipes.length,
      document.body.hasAttribute('data-consumida'),
    ]);
    assert.deepEqual(visto, [clipes, consumida], `${tecla} in ${foco}`);
  }
  // Control+2, the last row, has led to the mode "texto" even from within a field. A bare f then
  // changes neither the mode nor the tool.
  await teclar(pagina, 'f');
  assert.deepEqual(
    await pagina.evaluate(() => [window.APP.modo, document.body.className, window.QTL.estado.ferramenta]),
    ['texto', '', 'seta'],
  );
});

test('Escape is spent on one thing at a time: menu, error, blade', async (t) => {
  const pagina = await abrirPagina(t);
  await teclar(pagina, 'h', 'c');
  await pagina.click('#m-config');
  await focoEm(pagina, '#mp-projeto');
  await pagina.evaluate(() => window.aviso('falhou', 'erro'));
  // The hand is in the selector though no list below expects it: c must have put it out, and the
  // last Escape must not bring it back. The ids come in document order, which is why the blade
  // stands before the error.
  const ligados = pagina.locator(':is(#menu-ctx, #aviso.erro, #t-lamina.on, #t-mao.on):visible');
  for (const ids of [['t-lamina', 'aviso'], ['t-lamina'], []]) {
    await teclar(pagina, 'Escape');
    assert.deepEqual(await ligados.evaluateAll((todos) => todos.map(({ id }) => id)), ids);
  }
});

test('Space plays after a click on a button, and presses a button that Tab has reached', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  const ler = () => pagina.evaluate(() => [window.PLAYER.tocando, window.APP.ripple, window.QTL.estado.imas]);
  await pagina.click('#t-ripple');
  await teclar(pagina, 'Space');
  // The click has turned ripple off. Had Space pressed the focused button as well, ripple would be
  // on again.
  assert.deepEqual(await ler(), [true, false, true]);
  await teclar(pagina, 'Space', 'Tab', 'Space');
  // The first Space stops playback, Tab goes on to the magnet's button, and the second Space
  // presses that one without starting playback.
  assert.deepEqual(await ler(), [false, false, false]);
});

test('keys go to the film again once the mouse has set a control, and stay where Tab has led', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await clicarNaTimeline(pagina, 0, 0.5);
  await pagina.hover('.cabeca');
  const velocidade = pagina.getByRole('spinbutton', { name: 'Velocidade', exact: true });
  const codec = pagina.getByRole('combobox', { name: 'Codec', exact: true });
  const noCodec = (...teclas: string[]) => codec.click().then(() => teclar(pagina, ...teclas));
  // The last value tells whether End reaches the film. Calls to press and focus set the focus
  // without the mouse and so stand for Tab. The first list row opens the tab that holds the codec,
  // on which the rows after it depend.
  const casos: [onde: string, usar: () => Promise<unknown>, aoFim: boolean][] = [
    ['fader', () => pagina.locator('.cabeca .fader input').first().click(), true],
    ['zoom', () => pagina.click('#t-zoom'), true],
    ['number', () => velocidade.click().then(() => teclar(pagina, 'Enter')), true],
    ['number reached with Tab', () => velocidade.press('Enter').then(() => teclar(pagina, 'Enter')), false],
    [
      'list',
      () => pagina.click('#abas-dir [data-aba=saida]').then(() => noCodec('ArrowDown', 'Enter')),
      true,
    ],
    ['list closed without a choice', () => noCodec('Escape'), true],
    ['list reached with Tab', () => codec.focus(), false],
    ['fader reached with Tab', () => pagina.focus('#t-zoom').then(() => teclar(pagina, 'Home')), false],
  ];
  for (const [onde, usar, aoFim] of casos) {
    // The needle returns to 0 each time, so that 9 can only come from this row's End; a control
    // that keeps the key leaves it at 0.
    await pagina.evaluate(() => window.QTL.cursor(0));
    await usar();
    await quadros(pagina);
    await teclar(pagina, 'End');
    assert.equal(await pagina.evaluate(() => window.QTL.cursor()), aoFim ? 9 : 0, onde);
  }
});

test('a held key acts once, unless it moves the needle', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await clicarNaTimeline(pagina, 0, 0.5);
  // Pressing a key that is already down sends a repeated keydown, as a held key does. The keys are
  // released at the end so that no modifier leaks into the next call.
  const segurar = async (...teclas: string[]): Promise<void> => {
    for (const tecla of teclas) await pagina.keyboard.down(tecla);
    // An even number in all: a key that toggled each time would end where it began.
    for (let i = 0; i < 5; i++) await pagina.keyboard.down(teclas.at(-1)!);
    for (const tecla of teclas) await pagina.keyboard.up(tecla);
  };
  await teclar(pagina, 'Control+c');
  await segurar('Control', 'v');
  await segurar('Shift', 'ArrowRight');
  await segurar('Space');
  assert.deepEqual(
    await pagina.evaluate(() => [window.APP.projeto.trilhas[0]!.clipes.length, window.PLAYER.tocando]),
    [3, true],
  );
  await teclar(pagina, 'Space');
  // Six steps of one second each lead past 5, and playback can only add to that. Had the repeats
  // been dropped here too, the needle would have moved by a single step.
  assert.ok((await pagina.evaluate(() => window.QTL.cursor())) >= 5);
});

test('the caret stands in the text of a title that was opened, and only what is typed there is undone there', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  const dizem = () => pagina.evaluate(() => window.APP.projeto.trilhas[2]!.textos.map(({ texto }) => texto));
  for (const modo of ['estudio', 'simples'] as const) {
    await pagina.evaluate((modo) => window.trocarModo(modo), modo);
    await quadros(pagina, 4);
    // The click below aims at a point of the canvas, so 8 s and the third track have to be in view
    // in either mode.
    await pagina.evaluate(() => {
      window.QTL.ajustar();
      window.QTL.zoomVertical(0.5);
    });
    await clicarNaTimeline(pagina, 2, 8, 2);
    await pagina.keyboard.type(`Casa ${modo}`);
    // The typed words replace the whole old text. In the second round that is the title typed in
    // the first.
    assert.deepEqual(await dizem(), [`Casa ${modo}`]);
    await pagina.evaluate(() => window.QTL.cursor(8));
    await executar(pagina, 'adicionar_texto');
    assert.deepEqual(await dizem(), [`Casa ${modo}`, 'Seu título']);
    // The new title is the latest step and nothing was typed in it yet, so undo removes it from
    // the film and leaves the words typed before.
    await teclar(pagina, 'Control+z');
    assert.deepEqual(await dizem(), [`Casa ${modo}`]);
  }
});

test('the timeline shows its focus when Tab brought it there, not when a key follows a click', async (t) => {
  const pagina = await abrirPagina(t);
  const contorno = () => pagina.$eval('#tl-canvas', (tela) => getComputedStyle(tela).outlineStyle);
  await pagina.click('#tl-canvas');
  await teclar(pagina, 'Home');
  assert.equal(await contorno(), 'none');
  // Leaving and coming back by keyboard ends on the same element as the click did, so only the way
  // there differs.
  await teclar(pagina, 'Tab', 'Shift+Tab');
  assert.equal(await contorno(), 'solid');
});

test('a click on the veil closes the dialog, a drag out of the box does not', async (t) => {
  const pagina = await abrirPagina(t);
  await pagina.evaluate(() => void window.abrirDialogo('Aviso', '<input id="campo">'));
  await pagina.hover('#campo');
  await pagina.mouse.down();
  // After such a drag the browser sends the click to the nearest element that holds both ends. The
  // click alone therefore doesn't tell that the press began in the field, as when someone selects
  // text and lets go outside.
  await pagina.mouse.move(20, 20);
  await pagina.mouse.up();
  assert.equal(await pagina.isVisible('#veu'), true);
  await pagina.mouse.click(20, 20);
  assert.equal(await pagina.isVisible('#veu'), false);
});

test('a function asked for by name acts on the selection, else on what is under the needle', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await pagina.click('#t-ajustar');
  // At 3.5 the first track has a gap, so nothing is selected and nothing lies under the needle.
  await clicarNaTimeline(pagina, 0, 3.5);
  await executar(pagina, 'reverso');
  assert.equal(await pagina.textContent('#aviso'), 'selecione um clipe — ou leve a agulha até um');
  await pagina.evaluate(() => window.QTL.cursor(5.5));
  await executar(pagina, 'reverso', 'solo_trilha');
  await clicarNaTimeline(pagina, 1, 2.5);
  await executar(pagina, 'mudo_clipe', 'ocultar_trilha', 'audio_clipe', 'separar_audio');
  await esperarTexto(pagina, '#aviso', 'só vídeo tem áudio para separar');
  await clicarNaTimeline(pagina, 2, 8);
  await executar(pagina, 'audio_clipe', 'trancar_trilha');

  const visto = await pagina.evaluate(() => {
    const [v, a, t] = window.APP.projeto.trilhas;
    const passos = window.APP.desfazer.map(({ rotulo }) => rotulo);
    return [v!.clipes[1]!.reverso, v!.solo, a!.clipes[0]!.mudo, t!.trancada, a!.envelope, passos];
  });
  // The new volume line lies at 1, not at the track's 0.8: the two are multiplied.
  const passos = ['reverso', 'solo', 'mudo do clipe', 'envelope', 'trancar trilha'];
  // Nine calls leave five steps. The first "reverso" found no clip, hiding does nothing on the
  // audio track, separating was refused, and the title has no volume to draw a line for. None of
  // these may add an empty step to the undo list.
  assert.deepEqual(visto, [true, true, true, true, '0.00:1.000', passos]);
});

async function executar(pagina: Page, ...ids: string[]): Promise<void> {
  // The calls run one after another, as evaluate also waits for a promise that a function returns.
  // An unknown id throws and fails the test.
  for (const id of ids)
    await pagina.evaluate((id) => window.FUNCOES.find((f) => f.id === id)!.executar(), id);
}
