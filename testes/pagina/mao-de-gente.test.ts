// A person's hand goes over every control: a click selects, presses or opens, a scroll scrolls, and the film is afterwards what
// it was before. The controls are those that the page shows, so that a new one is tried, too.

import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { video } from '../midia.ts';
import { abrirClipe } from './inspetor.ts';
import { apertar, apontar, type Lugar, type Ponto, rolar, soltar } from './mao.ts';
import { abrirPagina, nosVideos, porProjeto, quadros } from './pagina.ts';

/**
 * Markup roles stand beside plain elements, so that a number field or a track built from other
 * tags is tried as well. An element that fits several of these is still found once, since
 * querySelectorAll gives no duplicates.
 */
const CONTROLES = 'button, input, select, textarea, canvas, .numero, .trilho, [role=slider], [role=button]';

/**
 * The point is in viewport pixels and is a snapshot: it holds until the layout changes. The name
 * serves the failure message.
 */
type Controle = Ponto & { nome: string };

/**
 * As text, two states compare by value, and the same text can be parsed to put the earlier state
 * back.
 */
const filme = (pagina: Page) => pagina.evaluate(() => JSON.stringify(window.APP.projeto));

/** The middle of each control in this part of the page that is in view, and whose middle nothing covers. */
function controles(pagina: Page, regiao: string, quais = CONTROLES): Promise<Controle[]> {
  return pagina.evaluate(
    ([onde, seletor]) =>
      [...document.querySelectorAll<HTMLElement>(onde)].flatMap((parte) =>
        [...parte.querySelectorAll<HTMLElement>(seletor)].flatMap((controle) => {
          // The rectangle is measured against the viewport, which is also what elementFromPoint
          // and the mouse take.
          const { left, top, width, height } = controle.getBoundingClientRect();
          const [x, y] = [left + width / 2, top + height / 2];
          const nome = `${controle.className || controle.localName} ${controle.ariaLabel ?? controle.title}`;
          // Outside the viewport elementFromPoint gives null, and contains(null) is false, so a
          // control that is scrolled away drops out. A hit on a child counts as the control's own.
          // One without width is left out.
          return width && controle.contains(document.elementFromPoint(x, y)) ? { x, y, nome } : [];
        }),
      ),
    [regiao, quais] as const,
  );
}

/** Tries each in turn, and answers the names of those that have changed the film. */
async function mudaram(
  pagina: Page,
  quais: readonly Controle[],
  tentar: (controle: Controle) => Promise<unknown>,
): Promise<string[]> {
  // Read once for the whole round: each culprit is undone below, so the next control starts from
  // this same film.
  const antes = await filme(pagina);
  const culpados: string[] = [];
  for (const controle of quais) {
    await tentar(controle);
    await quadros(pagina, 1);
    if ((await filme(pagina)) === antes) continue;
    culpados.push(controle.nome);
    // Without this the controls that follow would be blamed for the same change. The fields are
    // assigned onto the existing project object, so whatever holds a reference to it goes on
    // seeing it.
    await pagina.evaluate((texto) => Object.assign(window.APP.projeto, JSON.parse(texto)), antes);
  }
  return culpados;
}

test('a stroke on the trackpad scrolls, whatever control comes under the pointer', async (t) => {
  const pagina = await abrirClipe(t, 'Clipe', { cor: { exposicao: 0.1 }, envelopeVelocidade: '0:1,4:2' });
  let tentados = 0;
  for (const aba of await pagina.locator('#abas-dir').getByRole('tab').all()) {
    await aba.click();
    // Gathered after the click on the tab, because the points of one tab mean nothing on the next.
    const todos = await controles(pagina, '#inspetor');
    tentados += todos.length;
    assert.deepEqual(await mudaram(pagina, todos, (um) => rolar(pagina, um)), []);
  }
  // An empty list would pass the comparison above, so a selector that no longer finds anything has
  // to fail here.
  assert.ok(tentados > 80);
  const outros = await controles(pagina, '#tl-cabecas, #tl-ferramentas, #tl, #lista-esq, #topo');
  assert.ok(outros.length);
  // The stroke goes the other way here, with wheel steps from -8 to -1 that come to -70.
  assert.deepEqual(await mudaram(pagina, outros, (um) => rolar(pagina, um, -1)), []);
});

test('a stroke over the track headers goes on when a fader comes under the pointer', async (t) => {
  const pagina = await abrirPagina(t);
  await porProjeto(pagina, {
    trilhas: Array.from({ length: 8 }, (_, i) => ({ id: `v${i}`, tipo: 'video', clipes: [] })),
  });
  await pagina.hover('.cabeca');
  const [fader] = await controles(pagina, '.cabeca', '.fader input');
  // The pointer stays where the fader was while the headers move beneath it, so the later wheel
  // events may meet another control.
  await rolar(pagina, fader!);
  // The whole stroke has to arrive: 8 + 30 + 24 + 7 + 1 = 70. One event kept by a fader would
  // leave less, such as 62 without the first.
  assert.equal(await pagina.evaluate(() => window.QTL.estado.deslocamentoY), 70);
});

test('a click in which the hand trembles opens numbers, and moves nothing', async (t) => {
  const pagina = await abrirClipe(t, 'Clipe');
  let tentados = 0;
  for (const aba of await pagina.locator('#abas-dir').getByRole('tab').all()) {
    await aba.click();
    const numeros = await controles(pagina, '#inspetor', '.numero');
    const abertos: string[] = [];
    const abrir = async (um: Controle): Promise<void> => {
      // The tremble is in here: between press and release the pointer goes one pixel away and
      // comes back.
      await apertar(pagina, um);
      await pagina.mouse.up();
      if (await pagina.locator('.numero > input:focus').count()) abertos.push(um.nome);
      // Leaves the field before the film is compared and before the next number is pressed.
      await pagina.keyboard.press('Escape');
    };
    assert.deepEqual(await mudaram(pagina, numeros, abrir), []);
    // The same names in the same order: each number has opened, and none was skipped.
    assert.deepEqual(
      abertos,
      numeros.map(({ nome }) => nome),
    );
    tentados += numeros.length;
  }
  assert.ok(tentados > 20);
  // The gesture is recorded on a timer after the release, so the film may be read only once soltar
  // has waited for it.
  const clicar = (um: Controle) => apertar(pagina, um).then(() => soltar(pagina));
  const daColuna = await controles(pagina, '#tl-cabecas', '.cabeca, .pan, .altura, .nome');
  assert.ok(daColuna.length);
  assert.deepEqual(await mudaram(pagina, daColuna, clicar), []);
});

test('on the timeline a trembling click selects, though a cut to which it could jump is near', async (t) => {
  const pagina = await abrirPagina(t);
  const caminho = await nosVideos(video({ segundos: 6, largura: 90, altura: 160 }), 'tremida.mp4');
  const base = { caminho, saida: 6, _duracaoArquivo: 6 };
  // Twenty clips of 6 s lie end to end from 0 to 120, so there is a cut every 6 s. The sound
  // starts at 7 and the text at 61, each one second from a cut. Keyframes, a fade and envelopes
  // add more that a press could catch.
  await porProjeto(pagina, {
    trilhas: [
      {
        id: 'v',
        tipo: 'video',
        mostrarEnvelope: true,
        envelope: '0:1,20:0.5',
        clipes: Array.from({ length: 20 }, (_, i) => ({
          ...base,
          inicio: i * 6,
          ...(i === 2 && { chaves: [{ t: 2, escala: 2 }], fadeEntrada: 2 }),
          ...(i === 4 && { envelopeVelocidade: '0:1,3:1,6:1', mostrarEnvVel: true }),
        })),
      },
      { id: 'a', tipo: 'audio', clipes: [{ ...base, inicio: 7 }] },
      { id: 't', tipo: 'texto', textos: [{ texto: 'Ana', inicio: 61, fim: 70 }] },
    ],
  });
  // Comes before the measuring, as the scale read below turns the canvas's width into seconds.
  await pagina.evaluate(() => window.QTL.ajustar());
  const { altura, largura } = await pagina.evaluate(() => {
    const { width, height } = document.querySelector('#tl-canvas')!.getBoundingClientRect();
    return { altura: height, largura: width / window.QTL.estado.escala };
  });
  // Each height at some moments, and each moment at some heights.
  const lugares = Array.from({ length: 90 }, (_, i): Lugar => {
    // The remainders keep each place on the canvas: y runs from 28 to just under altura - 20. With
    // a height of 300, place 40 gives 280 % 252 = 28, and so y = 56.
    return [(i * 17.3) % largura, 28 + ((i * 7) % (altura - 48))];
  });
  const pontos: Controle[] = [];
  // All places are turned into pixels before the first click, so they count on the timeline
  // neither scrolling nor zooming meanwhile.
  for (const lugar of lugares) pontos.push({ ...(await apontar(pagina, lugar)), nome: lugar.join(' s, ') });
  const selecionados = new Set<string>();
  const clicar = async (um: Controle): Promise<void> => {
    await apertar(pagina, um);
    await soltar(pagina);
    selecionados.add(await pagina.evaluate(() => JSON.stringify(window.APP.selecao)));
  };
  assert.deepEqual(await mudaram(pagina, pontos, clicar), []);
  // An unchanged film alone would also come of clicks that hit nothing. Several different
  // selections show that they landed.
  assert.ok(selecionados.size > 5, `${selecionados.size} selections`);
});
