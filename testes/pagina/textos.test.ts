// The text layer of the stage: which cards it shows, and picking and dragging them with a real pointer.

import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { video } from '../midia.ts';
import { meioDe, puxar, selecionarClipe } from './alcas.ts';
import { comTecla } from './mao.ts';
import { SEM_MINIATURAS } from './marcados.ts';
import { abrirPagina, nosVideos, porProjeto } from './pagina.ts';
import { levarAgulha } from './previa-parada.ts';

/**
 * Seconds from the start of the card, not of the film: on the card that begins at 5 s, the first
 * word comes at 5.5 s.
 */
const PALAVRAS = [
  { texto: 'bom', de: 0.5, ate: 0.9 },
  { texto: 'dia', de: 1, ate: 1.5 },
];

/**
 * Cards run from 0 to 2 s unless told otherwise, and have no animation, so they are fully opaque
 * from their first moment.
 */
const trilha = (id: string, textos: object[], campos: object = {}) => ({
  id,
  tipo: 'texto',
  ...campos,
  textos: textos.map((cartela) => ({ texto: 'bom dia', inicio: 0, fim: 2, animacao: 'nenhuma', ...cartela })),
});

/**
 * Opens a page with these tracks and stops the playhead at 1 s, in the middle of a default card.
 * Expected errors are passed on just when there are some.
 */
async function comTrilhas(t: TestContext, trilhas: object[], errosEsperados?: RegExp): Promise<Page> {
  const pagina = await abrirPagina(t, { ...SEM_MINIATURAS, ...(errosEsperados && { errosEsperados }) });
  await porProjeto(pagina, { versao: 2, formato: '16:9', trilhas });
  await levarAgulha(pagina, 1);
  return pagina;
}

/** The cards that a press could take, and the highest opacity on the layer, from 0 to 255. */
function lerCamada(pagina: Page): Promise<{ cartelas: string[]; opacidade: number }> {
  return pagina.locator('#camada-texto').evaluate((tela: HTMLCanvasElement) => {
    // A copy of fixed size keeps the reading cheap and the same whatever the canvas measures. If
    // the layer is hidden nothing is drawn on it, so it reads as opacity 0.
    const copia = new OffscreenCanvas(480, 270).getContext('2d')!;
    if (!tela.hidden) copia.drawImage(tela, 0, 0, 480, 270);
    const { data } = copia.getImageData(0, 0, 480, 270);
    return {
      cartelas: window.EFEITOS.caixasTexto.map(({ trilha, indice }) => `${trilha}${indice}`),
      opacidade: data.reduce((maior, nivel, i) => (i % 4 === 3 ? Math.max(maior, nivel) : maior), 0),
    };
  });
}

test('a card shows from its start to its end: titles fade out, captions stay until the next', async (t) => {
  const falada = { palavras: PALAVRAS, animacao: 'karaoke' };
  const pagina = await comTrilhas(t, [
    trilha('a', [
      {},
      { ...falada, inicio: 3, fim: 5 },
      { ...falada, animacao: 'impacto', inicio: 5, fim: 7 },
      { inicio: 8, fim: 8.12, ritmo: 'rajada' },
    ]),
    trilha('oculta', [{ fim: 9 }], { oculta: true }),
  ]);
  // At its very end a title is still on the list although it has faded to 0; half a second later
  // it is gone. The last caption is still full at 7 s, since none follows it. The hidden track
  // covers all these times and must not appear in any.
  const casos: [t: number, cartelas: string[], opacidade: number][] = [
    [0, ['a0'], 255],
    [2, ['a0'], 0],
    [2.5, [], 0],
    [4.99, ['a1'], 255],
    // The second gives way, and the third shows nothing before its first word.
    [5, ['a1', 'a2'], 0],
    [7, ['a2'], 255],
    // A word on its own is shorter than the fade, which it begins in full.
    [8, ['a3'], 255],
  ];
  for (const [agulha, cartelas, opacidade] of casos) {
    await levarAgulha(pagina, agulha);
    assert.deepEqual(await lerCamada(pagina), { cartelas, opacidade }, `at ${agulha} s`);
  }
});

test('emoji, and signs that no font of this computer has, are left out as in the film', async (t) => {
  // An emoji joined from several characters, and a code point for private use: with both left out,
  // nothing remains to be drawn.
  const pagina = await comTrilhas(t, [trilha('a', [{ texto: '👩‍🚀\u{10FFFD}' }])]);
  await esperar('the empty stage', async () => (await lerCamada(pagina)).opacidade === 0);
  // These signs are text and must be drawn, which also shows that the stage was empty because of
  // the characters. The project is changed directly, so moving the playhead has the card painted
  // anew.
  await pagina.evaluate(() => Object.assign(window.APP.projeto.trilhas[0]!.textos[0]!, { texto: '★™' }));
  await levarAgulha(pagina, 1.1);
  assert.equal((await lerCamada(pagina)).opacidade, 255);
});

test('a font that is missing falls back without a word, and shows once it has been imported', async (t) => {
  // The request for the missing font file ends in a 404, which is expected here and must not fail
  // the test.
  const pagina = await comTrilhas(t, [trilha('a', [{ fonte: 'usuario:minha.ttf' }])], /404.*fonte-arquivo/);
  const familias = () => pagina.evaluate(() => [...document.fonts].map(({ family }) => family));
  await esperar("the system's font", async () => (await familias()).includes('qbf-1'));
  assert.equal((await lerCamada(pagina)).opacidade, 255);
  // The person is not told of the fallback: the words are there, and no notice is shown.
  assert.equal(await pagina.locator('#aviso').isVisible(), false);

  // A copy of a system font is imported under the name that the card asks for. The card itself is
  // not touched, so its font has to be looked for again after the import.
  const doSistema = await pagina.evaluate(() => window.APP.catalogo!.fontes[0]!.caminho);
  for (const botao of ['Texto', 'Fontes', 'Importar fonte'])
    await pagina.locator('#col-esq').getByText(botao, { exact: true }).click();
  await pagina.fill('#imp-caminho', await nosVideos(doSistema, 'minha.ttf'));
  await pagina.keyboard.press('Enter');
  await esperar('the imported font', async () => (await familias()).includes('qbf-0'));
});

/**
 * Rounded to two places, because a drag in whole pixels rarely gives an exact fraction of the
 * frame.
 */
const lerDesvios = (pagina: Page, id: string) =>
  pagina.evaluate(
    (procurada) =>
      window.APP.projeto.trilhas
        .find((uma) => uma.id === procurada)!
        .textos.map(({ deslocaX, deslocaY }) => [deslocaX, deslocaY].map((um) => Number(um.toFixed(2)))),
    id,
  );
/**
 * `passos` counts the undo steps, which tells a press (none) from a drag (one).
 */
const lerEstado = (pagina: Page) =>
  pagina.evaluate(() => ({ selecao: window.APP.selecao, passos: window.APP.desfazer.length }));

test('a drag moves the whole track of the topmost card in one step, and with Alt that card alone', async (t) => {
  // Both first cards lie in the middle of the frame; the later track is on top and takes the
  // press. Its second card is not on screen at 1 s, but moves along.
  const pagina = await comTrilhas(t, [
    trilha('baixo', [{}]),
    trilha('cima', [{}, { inicio: 3, fim: 4, deslocaX: 0.45 }]),
  ]);
  await pagina.locator('#palco').dispatchEvent('wheel', { deltaY: 1, ctrlKey: true });
  // Measured after the wheel event, so that 0.1 * width is a tenth of the frame at the size it has
  // now.
  const { width, height } = (await pagina.locator('#quadro').boundingBox())!;
  const selecao = { trilha: 'cima', tipo: 'texto', indice: 0 };

  // Two pixels are too few for a drag: the card is selected and nothing is added to undo.
  await puxar(pagina, '#quadro', 2, 0);
  assert.deepEqual(await lerEstado(pagina), { selecao, passos: 0 });
  assert.equal(await pagina.evaluate(() => window.APP.abaDir), 'texto');

  await pagina.focus('#inspetor textarea');
  await puxar(pagina, '#quadro', 0.1 * width, -0.05 * height);
  assert.equal(await pagina.locator('textarea:focus').count(), 0, 'Space and undo would go to the text');
  // Both cards move by the same amount, but an offset stops at 0.5: the second would have gone
  // from 0.45 to 0.55.
  assert.deepEqual((await lerDesvios(pagina, 'cima')).flat(), [0.1, -0.05, 0.5, -0.05]);
  assert.match((await pagina.locator('#aviso').textContent()) ?? '', /^2 cartelas — \S+ move só esta$/);
  assert.deepEqual(await lerEstado(pagina), { selecao: null, passos: 1 }, 'a style would dress one of them');

  await comTecla(pagina, 'Alt', () => puxar(pagina, '#quadro', 0, 0.2 * height));
  // The first card goes from -0.05 to 0.15, and the other of its track stays.
  assert.deepEqual((await lerDesvios(pagina, 'cima')).flat(), [0.1, 0.15, 0.5, -0.05]);
  assert.deepEqual(await lerDesvios(pagina, 'baixo'), [[0, 0]]);
});

test('a title is dragged with the other parts of its text, and stays where it is when captions are, as does a translation', async (t) => {
  // The two parts share the same `pedido`, which is what ties them together when one is dragged.
  const parte = { pedido: 'bom dia|0|4', fim: 4 };
  const traducao = { origem: 'srt', posicao: 'topo' };
  const pagina = await comTrilhas(t, [
    trilha('mista', [{ palavras: PALAVRAS }, { ...parte, fim: 2 }, { ...parte, inicio: 2 }, traducao]),
  ]);
  const { height } = (await pagina.locator('#quadro').boundingBox())!;
  await puxar(pagina, '#quadro', 0, -0.3 * height);
  // The offsets come in order of start: caption, first part, translation, second part. The
  // translation is written last but starts at 0, so it stands third.
  assert.deepEqual((await lerDesvios(pagina, 'mista')).flat(), [0, 0, 0, -0.3, 0, 0, 0, -0.3]);
  // The title has moved away from the middle, so the same press now finds the caption below it.
  await puxar(pagina, '#quadro', 0, 0.1 * height);
  assert.deepEqual((await lerDesvios(pagina, 'mista')).flat(), [0, 0.1, 0, -0.3, 0, 0, 0, -0.3]);
});

test('a card takes a press from the body of the handles but not from a handle, and a locked one refuses', async (t) => {
  // The clip has the shape of the frame and fills it, so its right handle lies on the edge, right
  // over the card of `beira`.
  const caminho = await nosVideos(video({ segundos: 2, largura: 320, altura: 180 }), 'sob-o-texto.mp4');
  const pagina = await comTrilhas(t, [
    { id: 'v', tipo: 'video', clipes: [{ caminho, saida: 2 }] },
    trilha('meio', [{}], { trancada: true }),
    trilha('beira', [{ deslocaX: 0.5 }]),
  ]);
  await selecionarClipe(pagina, 0);
  const doClipe = { trilha: 'v', tipo: 'clipe', indice: 0 };
  // The middle of the handles' box is over the locked card, which takes the press and refuses it:
  // the clip neither moves nor loses its selection.
  await puxar(pagina, '#gizmo', 30, 0);
  assert.match((await pagina.locator('#aviso').textContent()) ?? '', /^trilha trancada/);
  assert.deepEqual(await lerEstado(pagina), { selecao: doClipe, passos: 0 });

  // Read before the drag, because the handle is elsewhere afterwards.
  const alca = await meioDe(pagina, '[data-canto="lado-dir"]');
  await puxar(pagina, '[data-canto="lado-dir"]', 20, 0);
  assert.deepEqual(await lerEstado(pagina), { selecao: doClipe, passos: 1 });

  // 40 px to the left of where the handle was is still on the card but clear of the handle, so now
  // the card is selected.
  await pagina.mouse.click(alca.x - 40, alca.y);
  assert.deepEqual((await lerEstado(pagina)).selecao, { trilha: 'beira', tipo: 'texto', indice: 0 });
});
