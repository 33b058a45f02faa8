// The stage's view zoom and its full screen.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirPagina } from './pagina.ts';

// The first turn of the wheel comes without the key. Had it zoomed in, the single step out that
// follows wouldn't end at 93%.
test('the wheel zooms the view only with the command key, within its limits, and the badge sets it back', async (t) => {
  const pagina = await abrirPagina(t);
  const largura = async (): Promise<number> => (await pagina.locator('#quadro').boundingBox())!.width;
  const inteira = await largura();
  await pagina.locator('#palco').hover();
  await pagina.mouse.wheel(0, -100);
  await pagina.keyboard.down('ControlOrMeta');
  await pagina.mouse.wheel(0, 100);
  await pagina.locator('#e-zoom.on', { hasText: '93%' }).waitFor();
  // More steps than are needed to reach the limit, so the width can be compared exactly with three
  // times the first one.
  for (let passo = 0; passo < 20; passo++) await pagina.mouse.wheel(0, -100);
  await pagina.keyboard.up('ControlOrMeta');
  await pagina.locator('#e-zoom', { hasText: '300%' }).waitFor();
  assert.equal(await largura(), inteira * 3);

  await pagina.click('#e-zoom');
  assert.equal(await largura(), inteira);
  assert.match(await pagina.innerText('#aviso'), /visualização em 100%/);
});

test('the stage fills the screen by its button or F, until Escape or the system ends it', async (t) => {
  const pagina = await abrirPagina(t);
  const botao = pagina.locator('#t-tela-cheia');
  const altura = (await pagina.locator('#quadro').boundingBox())!.height;
  // All three signs must agree with `cheia`. Waiting for false therefore means that the class, the
  // browser's full screen and the larger frame are all gone, not just one of them.
  const esperar = (cheia: boolean): Promise<unknown> =>
    pagina.waitForFunction(
      ([ligada, antes]) =>
        [
          document.body.classList.contains('palco-cheio'),
          document.fullscreenElement !== null,
          document.querySelector('#quadro')!.clientHeight > antes,
        ].every((sinal) => sinal === ligada),
      [cheia, altura] as const,
    );

  await botao.click();
  await esperar(true);
  assert.equal(await botao.getAttribute('title'), 'sair da tela cheia · Esc');
  // The language changes while the stage is full, so the title has to be translated for that
  // state.
  await pagina.evaluate(() => {
    Object.assign(window.QI18N_DIC, { en: { 'sair da tela cheia · Esc': 'leave full screen · Esc' } });
    window.QI18N.definirIdioma('en');
    window.aplicarIdiomaNaTela();
  });
  assert.equal(await botao.getAttribute('title'), 'leave full screen · Esc');
  // Ended without the page's button or keys, as the system would do it; the button must still
  // follow.
  await pagina.evaluate(() => document.exitFullscreen());
  await esperar(false);
  assert.equal(await botao.getAttribute('aria-pressed'), 'false');

  await pagina.keyboard.press('f');
  await esperar(true);
  // Escape must end the full screen even with the focus in a dialog's field.
  await pagina.evaluate(() => window.dialogoProjeto());
  await pagina.click('#prj-nome');
  await pagina.keyboard.press('Escape');
  await esperar(false);
});
