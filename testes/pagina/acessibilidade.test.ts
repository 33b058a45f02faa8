// What a screen reader is told, read from Chromium's own accessibility tree, and the page by keyboard alone.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { focoEm, porEdicao, teclar, textos } from './cromo.ts';
import { abrirPagina, quadros } from './pagina.ts';

/**
 * Roles as Chromium's tree spells them. A node with a role outside this list is not looked at.
 */
const CONTROLES = 'button tab textbox combobox checkbox radio slider spinbutton ColorWell'.split(' ');

/** The markup of each control in sight that has no word in its name, and of each tab that tells no state. */
async function mudos(pagina: Page): Promise<string[]> {
  // The session speaks to Chromium directly, as the tree and the markup are asked for through its
  // own protocol.
  await quadros(pagina);
  const sessao = await pagina.context().newCDPSession(pagina);
  const { nodes } = await sessao.send('Accessibility.getFullAXTree');
  const controles = nodes.filter(({ ignored, role }) => !ignored && CONTROLES.includes(role?.value));
  // A tree without controls would give an empty list of faults, and the check would pass having
  // looked at nothing.
  assert.ok(controles.length > 0);
  // One letter or digit is enough for a name, so "×" or an empty name is a fault and "Cor 2" is
  // not. For a tab only the presence of `selected` counts: false is a state too.
  const faltosos = controles.filter(
    ({ role, name, properties }) =>
      !/[\p{L}\d]/u.test(name?.value ?? '') ||
      (role?.value === 'tab' && !properties?.some((uma) => uma.name === 'selected')),
  );
  // The tree gives only node ids. With the markup, a failed comparison with the empty list shows
  // which elements are at fault.
  const marcacoes = await Promise.all(
    faltosos.map((no) => sessao.send('DOM.getOuterHTML', { backendNodeId: no.backendDOMNodeId! })),
  );
  await sessao.detach();
  return marcacoes.map(({ outerHTML }) => outerHTML);
}

/**
 * Runs a command of the page by its id and waits for it to end. An id that is not in the table
 * throws in the page, which fails the test. `void` drops the result, so nothing has to be carried
 * back from the browser.
 */
function executar(pagina: Page, funcao: string): Promise<unknown> {
  return pagina.evaluate(
    async (id) => void (await window.FUNCOES.find((uma) => uma.id === id)!.executar()),
    funcao,
  );
}

test('every control of the studio, the quick screen and the system dialogs has a name', async (t) => {
  const pagina = await abrirPagina(t, {
    // An init script runs before the page's own, so the stored value is there from the first time
    // they look.
    antes: (nova) => nova.addInitScript("localStorage['qb-acordeao'] = '[]'"),
  });
  await porEdicao(pagina);
  await pagina.evaluate(() => window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 }));
  const vistas = ['propriedades_clipe', 'cor_clipe', 'inspetor_audio', 'inspetor_chaves', 'saida_exportar'];
  for (const funcao of [...vistas, 'modo_rapido', 'modo_estudio']) {
    await executar(pagina, funcao);
    assert.deepEqual(await mudos(pagina), [], funcao);
  }
  // Selecting and painting happen in one call, so the inspector shows the text card before the
  // tree is read.
  await pagina.evaluate(() => {
    window.selecionar({ trilha: 't', tipo: 'texto', indice: 0 });
    window.pintarInspetor();
  });
  assert.deepEqual(await mudos(pagina), [], 'a text card');

  await pagina.focus('#m-config');
  await executar(pagina, 'configuracoes');
  for (const aba of ['geral', 'desempenho', 'gravacao']) {
    // The tab is chosen by key, and its pane is waited for, as otherwise the tree could still hold
    // the pane before it.
    await pagina.locator(`[data-pane=${aba}]`).press('Enter');
    await pagina.locator(`#cfg-${aba}`).waitFor();
    assert.deepEqual(await mudos(pagina), [], aba);
  }
  // The tab pressed last was `gravacao`, so a single Tab leads from it to the first field of that
  // pane.
  await teclar(pagina, 'Tab');
  await focoEm(pagina, '#cfg-entrada');

  await teclar(pagina, 'Escape', '?', 'Tab');
  await focoEm(pagina, '.atalhos');
  const teclas = await textos(pagina, '.atalhos kbd');
  // The browser runs on the same machine as the test, so the platform of this process tells which
  // keys the list names.
  const refazer = process.platform === 'darwin' ? '⌘Z · ⇧⌘Z' : 'Ctrl+Z · Ctrl+Shift+Z';
  for (const rotulo of [refazer, '⌥ Espaço', '⇧ roda']) assert.ok(teclas.includes(rotulo), rotulo);
});

test('states and names follow the page, and a card takes Enter and Space once', async (t) => {
  const pagina = await abrirPagina(t);
  await porEdicao(pagina);
  await pagina.click('#seg-midia [data-v=projeto]');
  await pagina.getByRole('tab', { name: 'No projeto', selected: true }).waitFor();
  await pagina.getByRole('tab', { name: 'Pastas', selected: false }).waitFor();

  await pagina.evaluate(() =>
    window.abrirDialogo(
      'Amostras',
      `<button id="liga">a</button><button id="age">b</button>
       <button id="proprio" aria-pressed="mixed">c</button><p class="gal-cartao"><button id="galeria">d</button></p>
       <input id="dica" placeholder="antes"><div class="campo"><b class="rot">Largura</b><input title="px"></div>`,
    ),
  );
  // Toggles `on` on each button except `age`, which gets a class without meaning. The awaited
  // promise gives way to microtasks, in which a MutationObserver is told of the change, before the
  // states are read.
  const alternar = () =>
    pagina.evaluate(async () => {
      const botoes = [...document.querySelectorAll('.dlg-corpo button')];
      for (const botao of botoes) botao.classList.toggle(botao.id === 'age' ? 'outra' : 'on');
      await Promise.resolve();
      return botoes.map((botao) => botao.ariaPressed);
    });
  // In the order liga, age, proprio, galeria: only the first follows its class. The third keeps
  // the state that its markup gave it, and the fourth has none although it got `on`, being inside
  // a gallery card.
  assert.deepEqual(await alternar(), ['true', null, 'mixed', null]);
  // The second call takes `on` away again, and the state becomes "false" instead of vanishing.
  assert.deepEqual(await alternar(), ['false', null, 'mixed', null]);
  // The title of this field is only its unit, so the name has to come from the label beside it.
  await pagina.getByRole('textbox', { name: 'Largura' }).waitFor();
  // The name taken from a placeholder must change with it, not just be set once.
  await pagina
    .locator('#dica[aria-label=antes]')
    .evaluate((campo) => campo.setAttribute('placeholder', 'depois'));
  await pagina.locator('#dica[aria-label=depois]').waitFor();
  await teclar(pagina, 'Escape');

  // A real button turns Enter and Space into clicks by itself, while a div needs the page to do
  // it. Each click adds a "+", so a key handled twice would show.
  await pagina.evaluate(() => {
    const cartoes = ['div', 'button'].map((tag) => {
      const cartao = Object.assign(document.createElement(tag), { className: 'cartao', textContent: tag });
      cartao.addEventListener('click', () => cartao.append('+'));
      return cartao;
    });
    document.getElementById('pe')!.append(...cartoes);
  });
  // The pattern has no end mark because the names grow: after Enter "div" is "div+", and the
  // locator, which looks again at each press, must still find it.
  for (const cartao of await pagina
    .locator('#pe')
    .getByRole('button', { name: /^(div|button)/ })
    .all())
    for (const tecla of ['Enter', 'Space']) {
      await cartao.press(tecla);
      // Space on a card must not reach the player as well.
      assert.equal(await pagina.evaluate(() => window.PLAYER.tocando), false);
    }
  assert.deepEqual(await textos(pagina, '#pe .cartao'), ['div++', 'button++']);
});
