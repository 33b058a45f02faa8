// The track headers under a real pointer and keyboard: each gesture or burst is one undo step.

import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { assentar } from './mao.ts';
import { abrirPagina, pararRelogio, passos, porProjeto, pronta } from './pagina.ts';

const TRILHAS = [
  { id: 'v', tipo: 'video', nome: 'Vídeo 1', altura: 74 },
  { id: 'w', tipo: 'video', nome: 'Planos', altura: 73 },
  { id: 'a', tipo: 'audio', nome: 'Voz', altura: 84 },
  {
    id: 't',
    tipo: 'texto',
    nome: 'Títulos',
    altura: 40,
    textos: [{ texto: 'oi' }, { texto: 'fim', inicio: 3, fim: 4 }],
  },
];

async function comTrilhas(t: TestContext): Promise<Page> {
  const pagina = await abrirPagina(t);
  await porProjeto(pagina, { trilhas: TRILHAS });
  // The normaliser raises low tracks.
  await pagina.evaluate(
    (alturas) => {
      // Written straight into the project, so that no undo step comes of it and the tests can
      // compare the whole list of steps.
      for (const [i, trilha] of window.APP.projeto.trilhas.entries()) trilha.altura = alturas[i]!;
      window.redesenhar();
    },
    TRILHAS.map(({ altura }) => altura),
  );
  return pagina;
}

/**
 * Without `parte` it is the header itself.
 */
const de = (pagina: Page, id: string, parte = '') => pagina.locator(`.cabeca[data-trilha=${id}] ${parte}`);

/**
 * One value for each track from the top down, and null where a track lacks the field.
 */
function campo(pagina: Page, nome: string): Promise<unknown[]> {
  return pagina.evaluate((n) => window.APP.projeto.trilhas.map((trilha) => trilha[n] ?? null), nome);
}

/** Gestures and bursts are recorded a moment after their last event. */
async function conferirPassos(pagina: Page, rotulos: string[]): Promise<void> {
  // Waits for at least as many steps, then compares them all, so that a step too many fails as
  // well.
  await pagina.waitForFunction((n) => window.APP.desfazer.length >= n, rotulos.length);
  assert.deepEqual(await passos(pagina), rotulos);
}

/**
 * Drags from the middle of the element, in twelve moves, as a hand would. The element must be
 * visible, or it has no box to start from.
 */
async function puxar(alvo: Locator, dx: number, dy: number): Promise<void> {
  const { x, y, width, height } = (await alvo.boundingBox())!;
  const { mouse } = alvo.page();
  await mouse.move(x + width / 2, y + height / 2);
  await mouse.down();
  await mouse.move(x + width / 2 + dx, y + height / 2 + dy, { steps: 12 });
  await mouse.up();
}

const GESTO = 'gesto na linha do tempo';

test('switches and names work by mouse and keyboard, and keep the focus', async (t) => {
  const pagina = await comTrilhas(t);
  assert.deepEqual(await pagina.locator('.cabeca .num').allTextContents(), ['V1', 'V2', 'A1', 'T1']);
  // Only the first video track and the audio track have a mute button here.
  assert.deepEqual(await pagina.locator('.cabeca:has(.mudo) .num').allTextContents(), ['V1', 'A1']);

  await de(pagina, 'a', '.mudo').press('Enter');
  // Tab reaches the solo button next to it only if the focus has outlived the redrawing that
  // muting caused.
  await pagina.keyboard.press('Tab');
  await pagina.keyboard.press('Space');
  assert.equal(await de(pagina, 'a', '.mudo.on').getAttribute('aria-label'), 'trilha muda');
  assert.deepEqual(await campo(pagina, 'solo'), [false, false, true, false]);

  await de(pagina, 'v', '.nome').fill('  <b>Fundo ');
  // The click elsewhere ends the naming, so the name is recorded before the lock.
  await de(pagina, 'v', '.trancar').click();
  await de(pagina, 'w', '.nome').fill('');
  await pagina.keyboard.press('Enter');
  await de(pagina, 'a', '.nome').fill('esquecido');
  await pagina.keyboard.press('Escape');
  // Spaces are trimmed, an empty name becomes a dash, and Escape drops what was typed. The tag
  // stays plain text.
  assert.deepEqual(await campo(pagina, 'nome'), ['<b>Fundo', '—', 'Voz', 'Títulos']);
  await conferirPassos(pagina, ['mudo', 'solo', 'nome', 'trancar trilha', 'nome']);

  await pagina.keyboard.press('Control+z');
  assert.equal(await de(pagina, 'w', '.nome').textContent(), 'Planos');
});

test('fader, knob and colour make one step of each burst and of each drag', async (t) => {
  const pagina = await comTrilhas(t);
  // With the clock held, exactly 300 ms lie between the keys, however slow the machine is, and the
  // four make one burst.
  await pararRelogio(pagina);
  const [pan, fader] = [de(pagina, 'a', '.pan'), de(pagina, 'a', '.fader input')];
  for (const tecla of ['ArrowRight', 'ArrowUp', 'ArrowRight', 'Shift+ArrowLeft']) {
    await pan.press(tecla);
    await pagina.clock.runFor(300);
  }
  // The burst is recorded by a timer, which has to run out now.
  await pagina.clock.resume();
  await conferirPassos(pagina, ['pan']);
  assert.equal(
    await pagina.getAttribute(':focus', 'title'),
    'panorama: D14 — arraste; duplo clique centraliza',
  );

  await puxar(pan, -30, 45);
  // The drag takes off 0.5: from 0.14 to −0.36.
  assert.equal(await pan.getAttribute('aria-valuenow'), '-0.36');
  await pan.dblclick();
  // As slowly as on a trackpad.
  for (let i = 0; i < 10; i++) await pagina.mouse.wheel(0, -10);
  await conferirPassos(pagina, ['pan', GESTO, 'centralizar panorama', 'pan']);
  assert.deepEqual(await campo(pagina, 'pan'), [null, null, 0.04, null]);

  // Far beyond the end of the fader, which stops at its highest value.
  await puxar(fader, 200, 0);
  assert.equal(await de(pagina, 'a', '.db').textContent(), '+6.0');
  // It gives the focus back on a timer after the release.
  await assentar(pagina);
  await fader.press('Home');
  assert.equal(await de(pagina, 'a', '.db').textContent(), '−∞');
  // The width of the column is no part of the project, and the list below has no step for it.
  await puxar(pagina.locator('#tl-cabecas > .divisor'), 60, 0);
  await de(pagina, 'a', '.cor-trilha').fill('#112233');
  await conferirPassos(pagina, [
    'pan',
    GESTO,
    'centralizar panorama',
    'pan',
    GESTO,
    'volume',
    'cor da trilha',
  ]);
  for (let i = 0; i < 2; i++) await pagina.click('#t-desfazer');
  // The colour and the Home key are undone. The fader counts in gain, where 2 is about +6 dB.
  assert.equal(await fader.inputValue(), '2');
});

test('a header is moved, resized, folded and removed', async (t) => {
  const pagina = await comTrilhas(t);
  await puxar(de(pagina, 't', '.num'), 0, -90);
  assert.deepEqual(await campo(pagina, 'id'), ['v', 'w', 't', 'a']);
  await de(pagina, 'a', '.num').dblclick();
  assert.deepEqual(await campo(pagina, 'altura'), [74, 73, 40, 30]);
  await de(pagina, 'a', '.num').dblclick();
  // The second click of the pair falls where the next header has moved up, and must not remove
  // that track too.
  await de(pagina, 't', '.remover').dblclick();
  assert.match((await pagina.textContent('#aviso')) ?? '', /^trilha removida com 2 item/);
  await puxar(de(pagina, 'w', '.altura'), 0, 1000);
  // The height stops at 700, and the 84 shows that the second double click has unfolded the track.
  assert.deepEqual(await campo(pagina, 'altura'), [74, 700, 84]);
  await conferirPassos(pagina, [GESTO, 'recolher trilha', 'recolher trilha', 'remover trilha', GESTO]);

  // The keyboard brings a header that is out of sight into view, and its lane with it.
  await de(pagina, 'a', '.remover').press('Tab');
  const [cabeca, canvas] = await Promise.all([
    de(pagina, 'a').boundingBox(),
    pagina.locator('#tl-canvas').boundingBox(),
  ]);
  // The headers and the canvas scroll apart in the page but must agree: the header's top is where
  // the timeline draws the third lane.
  assert.equal(cabeca!.y - canvas!.y, await pagina.evaluate(() => window.QTL.topoDe(2)));
  assert.ok(cabeca!.y < canvas!.y + canvas!.height);

  for (const id of ['a', 'w', 'v']) await de(pagina, id, '.remover').press('Enter');
  assert.equal(await pagina.textContent('#aviso'), 'a última trilha não sai');
  assert.deepEqual(await campo(pagina, 'id'), ['v']);
  // One track is left and fits, so the scroll must have gone back.
  assert.equal(await pagina.evaluate(() => window.QTL.deslocamentoY()), 0);
});

test('the column keeps its width from one start to the next, within limits', async (t) => {
  const pagina = await abrirPagina(t);
  const divisor = pagina.locator('#tl-cabecas > .divisor');
  const largura = async () => (await pagina.locator('#tl-cabecas').boundingBox())?.width;
  await puxar(divisor, -150, 0);
  // 232 − 150 would be 82, and the lower limit holds it at 210. The next drag would reach 810 and
  // stops at 460.
  assert.equal(await largura(), 210);
  await puxar(divisor, 600, 0);
  await pagina.reload();
  await pronta(pagina);
  assert.equal(await largura(), 460);
  await divisor.dblclick();
  assert.equal(await largura(), 232);
  // The double click removes the stored width instead of storing the usual one.
  assert.equal(await pagina.evaluate(() => localStorage.getItem('quobrin.layout')), '{}');
});

test('new tracks are numbered by name or by type, and their default names are never stored translated', async (t) => {
  const pagina = await comTrilhas(t);
  await pagina.evaluate(() => {
    window.adicionarTrilha('texto', 'Legendas');
    window.mudar('trilha', () => window.adicionarTrilhaSilenciosa('texto', 0));
    // Set here so that the test doesn't hang on what the dictionary holds.
    window.QI18N.DIC.en!.Vídeo = 'Video';
    window.QI18N.definirIdioma('en');
    window.aplicarIdiomaNaTela();
  });
  await de(pagina, 'v', '.nome').fill('Video 1 ');
  await pagina.keyboard.press('Tab');
  // The unnamed track is the third of its type, hence `Texto 3`, while `Legendas` is counted by
  // its own name. `Video 1`, typed in English, is stored as the default `Vídeo 1`.
  assert.deepEqual(await campo(pagina, 'nome'), [
    'Texto 3',
    'Vídeo 1',
    'Planos',
    'Voz',
    'Títulos',
    'Legendas 1',
  ]);
});
