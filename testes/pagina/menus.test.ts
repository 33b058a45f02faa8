// Menus: where they open, how the keyboard drives them, and where the focus goes afterwards.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { focoEm, porEdicao, teclar } from './cromo.ts';
import { abrirPagina, quadros } from './pagina.ts';

test('with the keyboard alone every menu is reached, used and left', async (t) => {
  const pagina = await abrirPagina(t);
  // Reached by Tab and not by focus(), so that an opener missing from the tab order fails the
  // test.
  await tabAte(pagina, 'topo-formato');
  await teclar(pagina, 'Enter');
  await focoEm(pagina, '[data-escolha="9:16"]');
  await teclar(pagina, 'ArrowDown', 'Space');
  // One selector checks three things at once: the choice was taken, the menu is closed, and the
  // focus is back on its opener.
  await focoEm(pagina, '#topo-formato:has-text("1:1")[aria-expanded=false]');

  await tabAte(pagina, 'm-config');
  await teclar(pagina, 'Space');
  await focoEm(pagina, '#mp-projeto');
  await teclar(pagina, 'Enter');
  await focoEm(pagina, '#prj-nome');
  await teclar(pagina, 'Escape');
  await focoEm(pagina, '#m-config');
  await teclar(pagina, 'Enter');
  await focoEm(pagina, '#mp-projeto');
  // The letter goes to an item and Enter opens its submenu. The opener stays expanded meanwhile,
  // since the first menu is still its own.
  await teclar(pagina, 'l', 'Enter');
  await focoEm(pagina, '#menu-layout [data-id=padrao]');
  assert.equal(await pagina.getAttribute('#m-config', 'aria-expanded'), 'true');
  // Tab leaves the submenu and its parent together, and the focus returns to the opener of the
  // first.
  await teclar(pagina, 'Tab');
  await focoEm(pagina, '#m-config[aria-expanded=false]');

  await tabAte(pagina, 'f-trilha');
  await teclar(pagina, 'Enter');
  await focoEm(pagina, '#menu-trilha [data-id=video]');
  await teclar(pagina, 'ArrowDown', 'Enter');
  await focoEm(pagina, '#f-trilha');
  const tipos = await pagina.evaluate(() => window.APP.projeto.trilhas.map(({ tipo }) => tipo));
  // The new text track goes between the video and the audio, not to the end.
  assert.deepEqual(tipos, ['video', 'texto', 'audio']);
  assert.equal(await pagina.locator('.menu:visible').count(), 0);
});

test('arrows wrap, letters go on from the focused item, and Space chooses without playing', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await pagina.focus('#tl-canvas');
  await abrirMenu(pagina, 300, 300, ['Dividir', 'Mudo', '-Destrancar', 'Duplicar', 'Copiar']);
  // Each case starts from the item where the one before ended, so their order matters. "d" goes
  // from Dividir past the disabled Destrancar to Duplicar, "D" wraps round to Dividir, and "q",
  // which fits no item, leaves the focus alone.
  const casos = [
    ['ArrowUp', 'Copiar'],
    ['ArrowDown', 'Dividir'],
    ['d', 'Duplicar'],
    ['D', 'Dividir'],
    ['q', 'Dividir'],
    ['End', 'Copiar'],
    ['Home', 'Dividir'],
    ['ArrowDown', 'Mudo'],
    ['ArrowDown', 'Duplicar'],
  ] as const;
  for (const [tecla, item] of casos) {
    await teclar(pagina, tecla);
    assert.equal(await pagina.textContent(':focus'), item, tecla);
  }
  // The pointer takes the focus along: ArrowUp from Copiar gives Duplicar, while from the item
  // focused before it would have given Mudo.
  await pagina.hover('#menu-ctx [data-id=Copiar]');
  await teclar(pagina, 'ArrowUp', 'Space');
  await focoEm(pagina, '#tl-canvas');
  assert.equal(await pagina.title(), 'Quobrin Duplicar');
  // The focus is back on the timeline by now, and the same Space must not have reached the player
  // too.
  assert.equal(await pagina.textContent('#t-tempo'), '00:00.00');
  assert.equal(await pagina.evaluate(() => window.PLAYER.tocando), false);
});

test('a menu stays 8 px inside the window, and scrolls when it is taller', async (t) => {
  const pagina = await abrirPagina(t, { largura: 1000, altura: 500 });
  await abrirMenu(pagina, 990, 490, ['Um', 'Dois']);
  const curto = (await pagina.locator('#menu-ctx').boundingBox())!;
  // Asked for at 990, 490, the menu is pushed back until its far corner is at 1000 - 8 and 500 -
  // 8.
  assert.deepEqual([curto.x + curto.width, curto.y + curto.height].map(Math.round), [992, 492]);

  await abrirMenu(
    pagina,
    -20,
    300,
    Array.from({ length: 25 }, (_, i) => `Item ${i}`),
  );
  const { x, y, height } = (await pagina.locator('#menu-ctx').boundingBox())!;
  // Too far left and too tall: x goes from -20 to 8, and the height is cut to 500 - 2 * 8 = 484.
  assert.deepEqual([x, y, height], [8, 8, 484]);
  await teclar(pagina, 'End');
  const ultimo = (await pagina.locator(':focus').boundingBox())!;
  // The last item ends where the menu does, at 8 + 484, so it has been scrolled fully into view.
  assert.equal(Math.round(ultimo.y + ultimo.height), 492);
});

test('a press outside closes a menu, one on its opener toggles it, one on an item runs it once', async (t) => {
  const pagina = await abrirPagina(t);
  const abertos = () => pagina.locator('.menu:visible').count();
  for (const abridor of ['#m-config', '#f-trilha', '#topo-formato']) {
    for (const segundo of [abridor, '#palco']) {
      await pagina.click(abridor);
      // Waits for the focus to be in the menu, so that the second press meets one that is really
      // open.
      await focoEm(pagina, '.menu > button');
      await pagina.click(segundo, { position: { x: 9, y: 9 } });
      assert.equal(await abertos(), 0, `${abridor} ${segundo}`);
    }
  }
  await abrirMenu(pagina, 300, 300, ['Um', 'Dois']);
  await pagina.click('#menu-ctx [data-id=Dois]');
  // Each run adds to the title, so an item that ran twice would show "Dois" twice.
  assert.deepEqual([await pagina.title(), await abertos()], ['Quobrin Dois', 0]);
});

async function tabAte(pagina: Page, id: string): Promise<void> {
  // The limit turns a focus that goes round without meeting the opener into a failure instead of
  // an endless loop.
  for (let i = 0; i < 80; i++) {
    await teclar(pagina, 'Tab');
    if (await pagina.evaluate((id) => document.activeElement?.id === id, id)) return;
  }
  assert.fail(`Tab never reaches #${id}`);
}

/** A name with "-" is disabled; a chosen one is added to the page's title. */
async function abrirMenu(pagina: Page, x: number, y: number, nomes: string[]): Promise<void> {
  await pagina.evaluate(
    ({ x, y, nomes }) => {
      // Built inside the page because acao is a function, which can't be passed through evaluate.
      // The id keeps its "-", and the label loses it.
      const itens = nomes.map((nome) => ({
        id: nome,
        rot: nome.replace('-', ''),
        desligado: nome.startsWith('-'),
        acao: () => (document.title += ` ${nome}`),
      }));
      // The heading takes no focus: the arrows wrap between the last item and the first without
      // stopping at it.
      window.abrirMenuCtx(x, y, [{ titulo: 'Dia' }, ...itens]);
    },
    { x, y, nomes },
  );
  await quadros(pagina);
}
