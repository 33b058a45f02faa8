// The galleries and the filter wheel. The engine's previews have tests of their own, so most cards here get
// one small video in their place.

import assert from 'node:assert/strict';
import { copyFile, mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import type { Page, Route } from 'playwright-core';
import * as luts from '../../motor/lib/clipe/luts.ts';
import * as fontes from '../../motor/lib/letras/fontes.ts';
import { exec } from '../../motor/lib/programas/ff.ts';
import { pastaRenders } from '../../motor/lib/sistema/pastas.ts';
import { recursos } from '../../motor/lib/sistema/plataforma.ts';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { clicarNaTimeline, teclar, textos } from './cromo.ts';
import { apontar, type Lugar, soltar } from './mao.ts';
import { abrirPagina, nosVideos, passos, porProjeto } from './pagina.ts';
import { esperarTexto } from './projetos.ts';

/**
 * A card's id for a LUT is the prefix and the file's path inside its folder.
 */
const LUT = 'lut:Cinema/Azul e laranja.cube';
const TRANCADA = 'trilha trancada — clique no cadeado para destrancar';
/** Pixels from the top of the timeline to the middle of its first row. */
const NA_TRILHA = 60;

/**
 * Holds the promise and not the paths, so the clips are made once and later tests share them.
 */
let arquivos: Promise<string[]> | undefined;

const cartao = (id: string) => `.gal-cartao[data-id="${id}"]`;
/**
 * Asks for the class and the pressed state together, so a card that has only one of them doesn't
 * count as marked.
 */
const marcados = (pagina: Page) => textos(pagina, '.gal-cartao.aplicado[aria-pressed=true] .gal-nome');
const clipes = (pagina: Page) => pagina.evaluate(() => window.APP.projeto.trilhas[0]!.clipes);
const abrirGaleria = (pagina: Page, aba: string) =>
  pagina.evaluate((id) => window.FUNCOES.find((funcao) => funcao.id === id)?.executar(), `galeria_${aba}`);
/**
 * Writes to the project directly, which adds no step to the undo list that the tests compare.
 */
const trancar = (pagina: Page) =>
  pagina.evaluate(() => Object.assign(window.APP.projeto.trilhas[0]!, { trancada: true }));

async function comPreviaPronta(rota: Route): Promise<void> {
  await rota.fulfill({ path: await video({ largura: 64, altura: 36, tom: 0 }) });
}

/** Red from 0 to 1 s; from 1 to 3 s a clip whose first second is green and whose second is blue. */
async function abrirComEdicao(t: TestContext, previa = comPreviaPronta): Promise<Page> {
  // The box is painted over the green from second 1 on, which makes the clip's halves easy to tell
  // apart in an export.
  const duasCores = "color=lime:s=270x480:d=2,drawbox=c=blue:t=fill:enable='gte(t,1)'";
  arquivos ??= Promise.all([
    nosVideos(video({ imagem: 'color=c=red' }), 'a.mp4'),
    nosVideos(midia('b.mp4', ['-f', 'lavfi', '-i', duasCores]), 'b.mp4'),
  ]);
  const [[a, b], pagina] = await Promise.all([
    arquivos,
    abrirPagina(t, { errosEsperados: /404.*api\/(previa|thumb-em)/ }),
  ]);
  // A route registered later is asked first, so a test can still put its own handler over these.
  await pagina.route('**/api/previa?*', previa);
  // The timeline's frames would compete with the previews for connections.
  await pagina.route('**/api/thumb-em?*', (rota) => rota.fulfill({ status: 404 }));
  await pagina.route('**/api/previas/aquecer?*', (rota) => rota.fulfill({ json: { enfileiradas: 0 } }));
  await porProjeto(pagina, {
    formato: '1:1',
    resolucao: '1080p',
    codec: 'h264',
    encaixe: 'cortar',
    nitidez: 0,
    denoise: 0,
    trilhas: [
      {
        id: 'v',
        clipes: [
          { caminho: a, saida: 1 },
          { caminho: b, inicio: 1, saida: 2 },
        ],
      },
    ],
  });
  await pagina.evaluate(() => window.QTL.escala(100));
  return pagina;
}

async function pegar(pagina: Page, id: string): Promise<void> {
  await pagina.hover(cartao(id));
  await pagina.mouse.down();
}

/** Twice, since the browser tells of a drag's place only at the move after the one that entered. */
async function levar(pagina: Page, lugar: Lugar): Promise<void> {
  await apontar(pagina, lugar);
  await apontar(pagina, lugar);
}

async function soltarEm(pagina: Page, id: string, lugar: Lugar): Promise<void> {
  await pegar(pagina, id);
  await levar(pagina, lugar);
  await soltar(pagina);
}

test('previews load two at a time and only near view, and a card without one still works', async (t) => {
  const pedidas: Route[] = [];
  // Requests are collected and left unanswered, which keeps the previews loading for as long as
  // the test wants.
  const pagina = await abrirComEdicao(t, async (rota) => void pedidas.push(rota));
  const aquecidas: string[] = [];
  pagina.on('request', (pedido) => pedido.url().includes('previas/aquecer') && aquecidas.push(pedido.url()));
  const comEndereco = () => pagina.locator('.gal video[src]').count();
  const toca = (id: string) => pagina.$eval(`${cartao(id)} video`, (v: HTMLVideoElement) => !v.paused);

  await pagina.click('#abas-esq [data-aba=biblioteca]');
  await esperar('two requests', () => pedidas.length === 2);
  assert.equal(await comEndereco(), 2);
  // A failed preview has to free its place: a third card then gets an address. The failed card
  // keeps its own, hence three, and a click on it still applies the transition.
  await pedidas.find((rota) => rota.request().url().endsWith('id=fade'))?.fulfill({ status: 404 });
  await pagina.click(`${cartao('fade')}.sem-previa`);
  await pagina.locator('.gal video[src]').nth(2).waitFor({ state: 'attached' });
  assert.deepEqual([await marcados(pagina), await comEndereco()], [['Fade'], 3]);

  await pagina.route('**/api/previa?*', comPreviaPronta);
  await esperar('the third request', () => pedidas.length === 3);
  // The one for the fade was answered above, and a route can't be answered twice.
  for (const rota of pedidas.filter((uma) => !uma.request().url().endsWith('id=fade')))
    await comPreviaPronta(rota);
  await pagina.waitForFunction(
    () => !document.querySelector('.gal-cartao:not(.pronto, .sem-previa) video[src]'),
  );
  assert.ok(await toca('corte'));
  // The last card is out of view and therefore has no address yet. Hovering scrolls it in, and the
  // first card, now out of sight, has to stop.
  assert.equal(await pagina.getAttribute(`${cartao('circuloAbre')} video`, 'src'), null);
  await pagina.hover(cartao('circuloAbre'));
  await esperar(
    'the last card to play in place of the first',
    async () => (await toca('circuloAbre')) && !(await toca('corte')),
  );

  // With reduced motion a preview still loads but doesn't play by itself. The gallery is left and
  // opened again so that its cards are built under the new setting.
  await pagina.emulateMedia({ reducedMotion: 'reduce' });
  await abrirGaleria(pagina, 'movimentos');
  await abrirGaleria(pagina, 'transicoes');
  await pagina.locator(`${cartao('corte')}.pronto`).waitFor();
  assert.equal(await toca('corte'), false);
  // Each gallery asks the engine to prepare its previews once; coming back to the transitions
  // doesn't ask again.
  assert.deepEqual(
    aquecidas.map((url) => url.split('=')[1]),
    ['transicao', 'movimento'],
  );
});

test('previews leave connections free while the timeline waits for its own pictures', async (t) => {
  // No preview is ever answered, so each one that starts keeps its connection.
  const pagina = await abrirComEdicao(t, async () => {});
  const tiras: Route[] = [];
  await pagina.route('**/api/thumb-em?*', (rota) => void tiras.push(rota));
  // A larger scale and an empty cache make the timeline ask for its frames again, after the
  // handler that holds them is in place.
  await pagina.evaluate(() => {
    window.QTL.escala(300);
    window.QTL.limparCache();
  });
  await esperar('three frames to be asked for', () => tiras.length === 3);
  const comEndereco = pagina.locator('.gal video[src]');
  // Leaving a gallery has to give its connection back, or the next one would get none.
  for (const aba of ['rampas', 'movimentos']) {
    await abrirGaleria(pagina, aba);
    await comEndereco.first().waitFor();
    assert.equal(await comEndereco.count(), 1);
  }
  // One frame less to wait for is enough for a second preview to start, even though that frame
  // failed.
  await tiras[0]?.fulfill({ status: 404 });
  await comEndereco.nth(1).waitFor();
});

test('the looks show the frame at the playhead once it rests, and keep scroll and focus', async (t) => {
  // Only this card goes through to the engine and shows a true frame; the others get the small
  // video at once.
  const real = (rota: Route) => rota.request().url().includes('id=pb');
  const pagina = await abrirComEdicao(t, (rota) => (real(rota) ? rota.fallback() : comPreviaPronta(rota)));
  const mostra = (fim: string) => pagina.locator(`${cartao('pb')}.pronto video[src$="${fim}"]`).waitFor();
  const rolagem = () => pagina.$eval('#lista-esq', (lista) => lista.scrollTop);
  await abrirGaleria(pagina, 'looks');
  await pagina.focus(cartao('pb'));
  await mostra('a.mp4&t=0');
  const antes = await rolagem();
  const pedidos = new Set<string | null>();
  pagina.on('request', (pedido) => {
    if (pedido.url().includes('previa?tipo=look')) pedidos.add(new URL(pedido.url()).searchParams.get('t'));
  });

  // The playhead is somewhere else at each of the gallery's first readings, however slow the machine is.
  await pagina.evaluate(() => {
    const { looks } = window.QGAL.TIPOS;
    const { quadro } = looks;
    const caminho = [1.2, 1.6, 2, 2.4];
    looks.quadro = () => {
      window.QTL.cursor(caminho.shift());
      return quadro();
    };
  });
  await mostra('b.mp4&t=1.4');
  // Cards that were still loading may have asked for the first frame late. Apart from that only
  // 1.4 may appear; 0.2, 0.6 or 1 would mean that a moving playhead was followed.
  pedidos.delete('0');
  assert.deepEqual([...pedidos], ['1.4']);
  assert.deepEqual(
    [
      await rolagem(),
      await pagina.getAttribute(':focus', 'data-id'),
      await pagina.textContent('.gal-contexto'),
    ],
    [antes, 'pb', 'Clipe: b.mp4'],
  );

  // Sound has no picture to try them on, so the engine shows them on a scene of its own.
  await pagina.evaluate(() => {
    window.APP.projeto.trilhas[0]!.tipo = 'audio';
    window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 });
  });
  // The address ends with the look's id, so it names neither a clip nor a time.
  await mostra('id=pb');
});

test('a click applies a card to the clip in focus, and the marks follow edits and the selection', async (t) => {
  const pagina = await abrirComEdicao(t);
  const look = async () => {
    const { filtro, cor } = (await clipes(pagina))[0]!;
    return [filtro, cor?.lut, cor?.lutForca];
  };
  await abrirGaleria(pagina, 'looks');
  assert.equal(await pagina.getAttribute(cartao('vivido'), 'title'), 'Vívido — produto e comida');
  // The rows build on each other. A LUT sets the ready look to "nenhum", a ready look empties the
  // LUT but leaves its strength, and a second click on the same card takes the look off.
  const casos: [cartao: string, look: unknown[], marcado: string][] = [
    ['vivido', ['vivido', undefined, undefined], 'Vívido'],
    [LUT, ['nenhum', LUT, 0.85], 'Azul e laranja'],
    ['pb', ['pb', '', 0.85], 'Preto e branco'],
    ['pb', ['nenhum', '', 0.85], '◯ Original'],
  ];
  for (const [id, esperado, marcado] of casos) {
    await pagina.click(cartao(id));
    assert.deepEqual([await look(), await marcados(pagina)], [esperado, [marcado]]);
  }
  await teclar(pagina, 'Control+z');
  assert.deepEqual(await marcados(pagina), ['Preto e branco']);
  // Second 2 lies in the other clip, which none of the clicks has touched.
  await clicarNaTimeline(pagina, 0, 2);
  assert.deepEqual(await marcados(pagina), ['◯ Original']);

  await abrirGaleria(pagina, 'rampas');
  const rampas = { soco: 'Soco', hyperlapse: 'Hyperlapse', __original__: '◯ Sem rampa' };
  for (const [id, nome] of Object.entries(rampas)) {
    await pagina.click(cartao(id));
    assert.deepEqual(await marcados(pagina), [nome]);
  }

  await abrirGaleria(pagina, 'movimentos');
  await pagina.focus(cartao('nenhum'));
  // Space presses the focused card and must not reach the player, where it would start playback.
  await teclar(pagina, 'Tab', 'Space');
  assert.deepEqual(await marcados(pagina), ['Aproximar devagar']);
  assert.equal(await pagina.evaluate(() => window.PLAYER.tocando), false);
  await trancar(pagina);
  // On the locked track the next card only gives the warning; the list of steps below has no entry
  // for it.
  await teclar(pagina, 'Tab', 'Enter');
  await esperarTexto(pagina, '#aviso', TRANCADA);
  // The click that took the look off is missing because the undo removed it.
  assert.deepEqual(await passos(pagina), [
    ...['look: Vívido', 'look: Azul e laranja', 'look: Preto e branco'],
    ...['modelo de rampa', 'modelo de rampa', 'rampa', 'movimento'],
  ]);

  // The captions of the next film don't wear what was chosen for this one.
  await abrirGaleria(pagina, 'legendas');
  await pagina.click(cartao('karaoke'));
  assert.equal((await marcados(pagina)).length, 1);
  await porProjeto(pagina, {});
  assert.deepEqual(await marcados(pagina), []);
});

test('a dragged card lights its target or says where to drop, and never takes a look off', async (t) => {
  const pagina = await abrirComEdicao(t);
  const aceso = () => pagina.evaluate(() => window.QTL.estado.destaque?.tipo);
  await abrirGaleria(pagina, 'looks');
  await pegar(pagina, 'quente');
  // The film ends at 3 s, so at 5 s there is no clip to light up.
  await levar(pagina, [5, NA_TRILHA]);
  await esperarTexto(pagina, '#aviso', 'Solte sobre um clipe');
  assert.equal(await aceso(), undefined);
  await levar(pagina, [2, NA_TRILHA]);
  assert.equal(await aceso(), 'clipe');
  await soltar(pagina);
  assert.deepEqual([await aceso(), await marcados(pagina)], [undefined, ['Quente']]);

  // A second click would take this look off, but a second drop has to leave it on.
  await soltarEm(pagina, 'quente', [2, NA_TRILHA]);
  await trancar(pagina);
  await soltarEm(pagina, 'frio', [0.5, NA_TRILHA]);
  await esperarTexto(pagina, '#aviso', TRANCADA);
  assert.deepEqual(
    (await clipes(pagina)).map(({ filtro }) => filtro),
    ['nenhum', 'quente'],
  );
  // Also after the refused drop nothing may still look as if it were being dragged.
  assert.equal(await pagina.locator('.soltando, .arrastando').count(), 0);
});

test('a ramp from the gallery and a transition dropped on a seam are in the exported film', async (t) => {
  const pagina = await abrirComEdicao(t);
  await abrirGaleria(pagina, 'rampas');
  await soltarEm(pagina, 'freada', [2, NA_TRILHA]);
  await abrirGaleria(pagina, 'transicoes');
  // The drop is 0.2 s beside the seam at 1 s and still finds it.
  await soltarEm(pagina, 'fade', [1.2, NA_TRILHA]);
  assert.deepEqual(await passos(pagina), ['modelo de rampa', 'transição: Fade']);
  // The clips now overlap from 0.6 s to 1 s, and the playhead is put in the middle of that.
  assert.equal(await pagina.evaluate(() => window.QTL.cursor()), 0.8);

  await pagina.route('**/api/revelar?*', (rota) => rota.fulfill({ json: { ok: true } }));
  const filme = join(pastaRenders(), 'galerias.mp4');
  await esperar(
    'the export',
    pagina.evaluate(() => window.exportar(undefined, 'galerias.mp4')),
    PRAZO_LONGO,
  );
  assert.match(await pagina.innerText('#estado'), /galerias\.mp4/, await pagina.innerText('#veu'));
  // Each frame is shrunk to one pixel of three bytes, so frame n starts at byte 3n and its colour
  // can be read without decoding anything else.
  const cru = ['-vf', 'scale=1:1', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-'];
  const cores = await exec(['-v', 'error', '-i', filme, ...cru], { encoding: 'buffer' });
  const canaisEm = (quadro: number) => [...'rgb'].filter((_, i) => cores[quadro * 3 + i]! > 64).join('');
  // The second clip starts at 0.6 s and lasts 1.13 s; at three times the speed it turns blue after 0.34 s.
  assert.deepEqual([15, 24, 33].map(canaisEm), ['r', 'rg', 'b']);
  // 0.6 s and 1.13 s make 1.73 s, which is 52 frames at 30 a second.
  assert.equal(cores.length / 3, 52);
});

test('a transition between two pieces of a talk, or two takes, lies in the pause, until the cut is plain again', async (t) => {
  const pagina = await abrirComEdicao(t);
  // The tone is silent from 1 to 2 s, which is the pause both cuts of the talk lie in.
  const tomDepois = "sine=r=48000:d=3,volume=0:enable='between(t,1,2)'";
  const fala = midia('fala.mp4', [
    '-f',
    'lavfi',
    '-i',
    'color=s=270x480:d=3',
    '-f',
    'lavfi',
    '-i',
    tomDepois,
  ]);
  const [caminho, outra] = [await nosVideos(fala, 'fala.mp4'), await nosVideos(fala, 'outra.mp4')];
  const cortes = async () =>
    (await clipes(pagina)).map(({ inicio, entrada, saida }) => [inicio, entrada, saida]);
  const secos = [
    [0, 0, 1.1],
    [1.1, 1.9, 3],
  ];
  // Each piece grows by 0.2 s into the pause: the first now ends at 1.3 and the second starts at
  // 1.7. They overlap by 0.4 s, so the film still ends at 2.2 s and no word is covered.
  const naPausa = [
    [0, 0, 1.3],
    [0.9, 1.7, 3],
  ];
  // The order matters: the zoom replaces the fade and must not widen the pieces again, and the
  // plain cut has to bring back the first times.
  const casos: [id: string, cortes: unknown][] = [
    ['fade', naPausa],
    ['zoom', naPausa],
    ['corte', secos],
  ];
  await abrirGaleria(pagina, 'transicoes');
  // First two pieces of one file, then the second piece from a copy under another name, which
  // counts as another take.
  for (const seguinte of [caminho, outra]) {
    const pedacos = [
      { caminho, saida: 1.1, _duracaoArquivo: 3 },
      { caminho: seguinte, inicio: 1.1, entrada: 1.9, saida: 3, _duracaoArquivo: 3 },
    ];
    await porProjeto(pagina, { trilhas: [{ id: 'v', clipes: pedacos }] });
    for (const [i, [id, esperados]] of casos.entries()) {
      await pagina.click(cartao(id));
      // The count of steps tells that the click has taken effect, and that new times and
      // transition are undone together.
      await esperar(`${id} as one step`, async () => (await passos(pagina)).length === i + 1);
      assert.deepEqual(await cortes(), esperados, `${id} before ${seguinte}`);
    }
  }
});

test('the wheel over the frame steps through the ready looks, one for each notch or swipe', async (t) => {
  const pagina = await abrirComEdicao(t);
  await pagina.hover('#quadro');
  // A real turn upwards from the original goes round to the last of the nine looks.
  await pagina.mouse.wheel(0, -50);
  await esperarTexto(pagina, '#filtro-roda', 'Preto e branco9 / 9');

  // The events carry a time the test keeps itself, so a slow machine can't change the pauses
  // between them. It starts from the page's own clock, which is what event times are measured on.
  let agora = await pagina.evaluate(() => performance.now());
  /** Turns the wheel `ms` after the turn before, and answers the clip's look. */
  const girar = (ms: number, evento: object): Promise<string | null> => {
    agora += ms;
    return pagina.evaluate(
      ({ agora, evento }) => {
        const { x, y } = document.querySelector('#quadro')!.getBoundingClientRect();
        // Lies 9 pixels inside the frame unless the case brings a place of its own, since `evento`
        // is spread last.
        const roda = new WheelEvent('wheel', { clientX: x + 9, clientY: y + 9, ...evento });
        // An event's time can't be set when it is made, so a property on the object itself hides
        // the inherited one.
        Object.defineProperty(roda, 'timeStamp', { value: agora });
        document.querySelector('#palco')!.dispatchEvent(roda);
        return window.QGAL.TIPOS.looks.aplicado();
      },
      { agora, evento },
    );
  };
  // Each row goes on from the one before. The 40 that came after 300 ms is kept and joins the 10
  // that follows 30 ms later, which gives one step. The three turns of 90 come 100, 140 and 140 ms
  // apart and count as the same swipe, so they add none, though 380 ms have passed by then.
  const casos: [oQue: string, ms: number, evento: object, look: string][] = [
    ['wraps around', 400, { deltaY: 40 }, '__original__'],
    ['too soon', 300, { deltaY: 40 }, '__original__'],
    ['the rest is carried over', 30, { deltaY: 10 }, 'quente'],
    ['a swipe that goes on', 100, { deltaY: 90 }, 'quente'],
    ['and on', 140, { deltaY: 90 }, 'quente'],
    ['and runs out', 140, { deltaY: 90 }, 'quente'],
    ['less than a notch', 400, { deltaY: -1 }, 'quente'],
    ['sideways, in lines', 0, { deltaX: -5, deltaMode: 1 }, '__original__'],
    ['beside the frame', 400, { deltaY: 50, clientX: 0 }, '__original__'],
    ['with Control', 400, { deltaY: -50, ctrlKey: true }, '__original__'],
    ['zoomed in', 400, { deltaY: 50 }, '__original__'],
  ];
  for (const [oQue, ms, evento, look] of casos) assert.equal(await girar(ms, evento), look, oQue);

  await pagina.click('#e-zoom');
  // This look is not among the nine the wheel goes through, and a turn up from it arrives at the
  // original.
  await pagina.evaluate((id) => window.QGAL.TIPOS.looks.aplicar(id), LUT);
  assert.equal(await girar(400, { deltaY: -50 }), '__original__');

  // Where nothing is seen, no selected clip changes out of sight.
  await pagina.evaluate(() => {
    window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 });
    window.QTL.cursor(9);
  });
  // The playhead is past the film's end. The selected clip wears no look, so a turn that reached
  // it would show up as "quente".
  assert.equal(await girar(400, { deltaY: 50 }), '__original__');
});

test('a look and a font that are put into their folders are there on the way back to the window', async (t) => {
  const pagina = await abrirComEdicao(t);
  // The listener is added after the page has opened, so the first reading of the catalogue isn't
  // counted.
  let relidos = 0;
  pagina.on('request', (pedido) => {
    if (pedido.url().endsWith('/api/catalogo')) relidos++;
  });
  // Stands for coming back to the window. It ends with the answer about the folders, not with the
  // catalogue, so what follows has to wait for the new lists itself.
  const voltar = async (): Promise<void> => {
    const resposta = pagina.waitForResponse('**/api/bibliotecas');
    await pagina.evaluate(() => window.dispatchEvent(new Event('focus')));
    await resposta;
  };
  // A return before anything has changed; it must not cause a reading either.
  await voltar();
  // The folder for the user's looks may not exist yet, and `recursive` also accepts one that does.
  await mkdir(luts.dir(), { recursive: true });
  await copyFile(join(recursos('luts'), 'Cinema/Prata.cube'), join(luts.dir(), 'Meu look.cube'));
  await copyFile(fontes.padroes()[0]!, join(fontes.dir(), 'Minha.ttf'));
  await voltar();
  await pagina.waitForFunction(() => window.APP.catalogo?.fontes.some(({ nome }) => nome === 'Minha'));
  await abrirGaleria(pagina, 'looks');
  await pagina.locator(cartao('lut:Meu look.cube')).waitFor();
  await voltar();
  // Of the three returns only the second found new files.
  assert.equal(relidos, 1, 'without a change the lists are not read again');
});
