// Dividers and presets: the sizes that they give, and what is there after a new start.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { abrirPagina, bancada, pronta, quadros } from './pagina.ts';

test('a divider follows the pointer within its limits, and a double click forgets it', async (t) => {
  const pagina = await abrirPagina(t, { largura: 1400 });
  // A list is valid JSON but holds no sizes by name. It has to count as an empty layout, and what
  // is stored afterwards is an object again.
  await recomecarCom(pagina, '[]');
  // Pulling #col-esq by 1160 from 232 would give 1392, but it stops at 1280, which leaves 120 of
  // the window's 1400; by -220 it would be 12 and stops at 60. The divider inside #col-centro
  // sizes #col-dir, so there a pull to the left widens: 280 + 100 = 380.
  const casos: [alca: string, dx: number, painel: string, chave: string, px: number, automatico: number][] = [
    ['#col-esq', 1160, 'col-esq', 'estudio.col-esq', 1280, 232],
    ['#col-esq', -220, 'col-esq', 'estudio.col-esq', 60, 232],
    ['#col-centro', -100, 'col-dir', 'estudio.col-dir', 380, 280],
    ['#tl-mestre', -400, 'tl-mestre', 'master', 320, 105],
    ['#r-midia', -200, 'r-midia', 'rapido.r-midia', 668, 868],
    ['#r-midia', 300, 'r-midia', 'rapido.r-midia', 1168, 868],
  ];
  for (const [dono, dx, painel, chave, px, automatico] of casos) {
    if (painel === 'r-midia') await pagina.click('[data-modo=rapido]');
    await arrastar(pagina, `${dono} > .divisor`, dx, 0);
    // The stored number is the width after the limits, not the distance pulled, and nothing but
    // the dragged panel is stored.
    assert.deepEqual([await medir(pagina, painel), await guardado(pagina)], [[px], { [chave]: px }]);
    assert.equal(await pagina.evaluate(() => document.documentElement.scrollWidth), 1400);
    await pagina.dblclick(`${dono} > .divisor`);
    assert.deepEqual([await medir(pagina, painel), await guardado(pagina)], [[automatico], {}]);
  }
});

test('in a smaller window a wide panel leaves the next one its room, and its divider follows the pointer', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=rapido', largura: 1900 });
  const guardadas = { 'rapido.r-midia': 1700, 'texto.tx-col-clipes': 600, 'texto.tx-col-aplicar': 600 };
  await recomecarCom(pagina, JSON.stringify(guardadas));
  await pagina.setViewportSize({ width: 1000, height: 900 });
  assert.deepEqual(await medir(pagina, 'r-midia', 'r-receita'), [880, 120]);
  // The pull starts from the 880 px on show, not from the stored 1700: 880 - 20 = 860.
  await arrastar(pagina, '#r-midia > .divisor', -20, 0);
  assert.deepEqual(await medir(pagina, 'r-midia'), [860]);
  await pagina.click('[data-modo=texto]');
  // The stored widths of 600 and 600 would already exceed the window. Both give way, and the three
  // columns fill it exactly: 450 + 320 + 230 = 1000.
  assert.deepEqual(await medir(pagina, 'tx-col-clipes', 'tx-col-fala', 'tx-col-aplicar'), [450, 320, 230]);
});

test('a drag holds over a preset, and the default one leaves the other sizes alone', async (t) => {
  const pagina = await abrirPagina(t);
  await recomecarCom(pagina, '{"master":80}');
  await escolher(pagina, 'vertical');
  assert.equal(await pagina.textContent('#aviso'), 'layout: Vídeo curto');
  // The preset makes this column 240 px wide, so 60 more gives the 300 expected after the reload.
  await arrastar(pagina, '#col-esq > .divisor', 60, 0);
  await pagina.reload();
  await pronta(pagina);
  assert.deepEqual(await medir(pagina, 'col-esq', 'col-dir', 'tl', 'tl-mestre'), [300, 330, 200, 80]);
  await escolher(pagina, 'padrao');
  assert.deepEqual(await medir(pagina, 'col-esq', 'col-dir', 'tl'), [280, 320, 360]);
  // The default preset removes the sizes that the other preset and the drag had set, instead of
  // storing its own numbers; the master's size belongs to neither and stays.
  assert.deepEqual(await guardado(pagina), { master: 80 });
});

test('no button leaves the window beside wide panels, in any language', async (t) => {
  const pagina = await abrirPagina(t);
  // Without this wait a language whose dictionary has not arrived yet would be measured with
  // untranslated labels.
  await pagina.waitForFunction(() => Object.keys(window.QI18N_DIC).length === 9);
  for (const layout of ['organizar', 'editar']) {
    await escolher(pagina, layout);
    for (const width of [1280, 1200, 1180, 941, 940]) {
      await pagina.setViewportSize({ width, height: 900 });
      await quadros(pagina);
      // The function is sent to the page as source, so it can use nothing from this module. It
      // leaves the page in the last language it tried, which does not disturb the next preset, as
      // that is chosen by id.
      assert.deepEqual(await pagina.evaluate(botoesCortados), [], `${layout}, ${width} px`);
    }
    await pagina.setViewportSize({ width: 1440, height: 900 });
    await quadros(pagina);
  }
  assert.deepEqual(await medir(pagina, 'col-esq', 'col-dir'), [240, 560]);
});

test('a panel that was dragged over the next one is as wide after a new start, and gives way in a smaller window', async (t) => {
  const pagina = await abrirPagina(t);
  await arrastar(pagina, '#col-esq > .divisor', 700, 0);
  assert.deepEqual(await medir(pagina, 'col-esq'), [980]);
  await pagina.reload();
  await pronta(pagina);
  assert.deepEqual(await medir(pagina, 'col-esq'), [980]);
  await pagina.setViewportSize({ width: 1430, height: 900 });
  await quadros(pagina);
  // At 980 px the column would crowd the others in a window of 1430, so it falls back to 690 and
  // leaves them 740.
  assert.deepEqual(await medir(pagina, 'col-esq'), [690]);
});

test('the timeline leaves the desk its least room, and keeps its own', async (t) => {
  const pagina = await abrirPagina(t);
  await recomecarCom(pagina, '{"tl.altura":5000}');
  for (const height of [900, 720]) {
    await pagina.setViewportSize({ width: 1440, height });
    await quadros(pagina);
    const [sobra, altura] = await pagina
      .locator('#tela-estudio')
      .evaluate((tela) => [tela.scrollHeight - tela.clientHeight, tela.clientHeight] as const);
    // The asked 5000 px cannot fit. No overflow means that the timeline gave way, and the bounds
    // keep the desk near its least height, so that the timeline still takes what is left.
    assert.ok(sobra === 0 && altura >= 160 && altura < 220, `${altura} px, ${sobra} too many`);
  }
  // A pull downwards makes the timeline lower. It stops at 140, and that limit is stored in place
  // of the 5000.
  await arrastar(pagina, '.tl-divisor', 0, 400);
  assert.deepEqual([await medir(pagina, 'tl'), await guardado(pagina)], [[140], { 'tl.altura': 140 }]);
});

test('on the text screen the speech keeps most of a narrow window', async (t) => {
  const pagina = await abrirPagina(t, { endereco: 'modo=texto', largura: 940 });
  const colunas = () => medir(pagina, 'tx-col-clipes', 'tx-col-fala', 'tx-col-aplicar');
  assert.deepEqual(await colunas(), [200, 510, 230]);
  await pagina.setViewportSize({ width: 1440, height: 900 });
  assert.deepEqual(await colunas(), [300, 810, 330]);
});

test('a text that changes restyles its surroundings, not the whole page', async (t) => {
  const pagina = await abrirPagina(t);
  const { navegador } = await bancada();
  await navegador.startTracing(pagina, { categories: ['devtools.timeline'] });
  await pagina.evaluate(() => {
    // Reading a rectangle forces pending style and layout work to happen now. Every change thus
    // gets its own recalculation in the trace, instead of being merged with the next.
    const refazerEstilos = () => document.body.getBoundingClientRect();
    refazerEstilos();
    for (const regiao of ['#topo', '#tl-ferramentas', '#col-esq', '#col-dir']) {
      const texto = document.querySelector(regiao)!.appendChild(document.createElement('span'));
      refazerEstilos();
      texto.textContent = '0:01';
      refazerEstilos();
    }
  });
  type Evento = { name: string; args: { elementCount?: number } };
  const { traceEvents }: { traceEvents: Evento[] } = JSON.parse(String(await navegador.stopTracing()));
  // Other events are dropped, and the numeric sort puts the median in the middle. A few large
  // recalculations, such as the first one, therefore do not decide the result.
  const quantos = traceEvents
    .flatMap(({ name, args }) => (name === 'UpdateLayoutTree' ? (args.elementCount ?? 0) : []))
    .toSorted((a, b) => a - b);
  // A single `:has()` rule that ends in no class and no id makes it hundreds, in every frame of playback.
  const mediano = quantos[Math.floor(quantos.length / 2)];
  // A trace without such events gives undefined and fails, rather than passing with nothing
  // measured.
  assert.ok(mediano !== undefined && mediano < 50, `${quantos} elements`);
});

test('the master meter stays folded over a new start', async (t) => {
  const pagina = await abrirPagina(t);
  await pagina.click('.mestre-titulo');
  // The layout is overwritten with broken JSON, yet the meter stays folded, so the fold cannot
  // depend on that value. The width falls back to 105.
  await recomecarCom(pagina, '{quebrado');
  assert.equal(await pagina.isVisible('#mestre-fader'), false);
  await pagina.click('.mestre-titulo');
  assert.deepEqual(await medir(pagina, 'tl-mestre'), [105]);
});

/** Runs in the page: the buttons of the desk that the window or a bar cuts off, with the language. */
function botoesCortados(): string[] {
  return Object.keys(window.QI18N.IDIOMAS).flatMap((idioma) => {
    window.QI18N.definirIdioma(idioma);
    window.aplicarIdiomaNaTela();
    const botoes = [
      ...document.querySelectorAll('#topo button, #transporte :is(button, select), #tl button'),
    ];
    // A button is cut off when its right edge passes its bar's or the window's, whichever comes
    // first. Hidden buttons are left out.
    const cortados = botoes.filter((botao) => {
      const { right } = botao.getBoundingClientRect();
      const barra = botao.closest('#topo, #transporte, #tl')!.getBoundingClientRect();
      return botao.checkVisibility() && right > Math.min(barra.right, window.innerWidth);
    });
    return cortados.map(({ id, className }) => `${idioma} ${id || className}`);
  });
}

async function recomecarCom(pagina: Page, layout: string): Promise<void> {
  await pagina.evaluate((texto) => localStorage.setItem('quobrin.layout', texto), layout);
  await pagina.reload();
  await pronta(pagina);
}

async function arrastar(pagina: Page, alca: string, dx: number, dy: number): Promise<void> {
  const { x, y } = (await pagina.locator(alca).boundingBox())!;
  // Takes hold 3 px inside the handle's corner and moves by the same offset, so dx and dy are
  // exactly the distance pulled.
  await pagina.mouse.move(x + 3, y + 3);
  await pagina.mouse.down();
  await pagina.mouse.move(x + 3 + dx, y + 3 + dy, { steps: 2 });
  await pagina.mouse.up();
}

async function escolher(pagina: Page, layout: string): Promise<void> {
  // Each click opens the menu in which the next target appears, so the order is fixed.
  for (const alvo of ['#m-config', '#mp-layout', `#menu-layout [data-id=${layout}]`])
    await pagina.click(alvo);
}

/** The timeline's height, the width of anything else. */
function medir(pagina: Page, ...ids: string[]): Promise<number[]> {
  return pagina.evaluate(
    (ids) => ids.map((id) => document.getElementById(id)![id === 'tl' ? 'offsetHeight' : 'offsetWidth']),
    ids,
  );
}

function guardado(pagina: Page): Promise<unknown> {
  return pagina.evaluate(() => JSON.parse(localStorage.getItem('quobrin.layout')!));
}
