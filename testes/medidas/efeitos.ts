// What a graded or a keyed frame costs the page's thread. The drawing itself is the GPU's, and isn't counted.

import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto, quadros } from '../pagina/bancada.ts';
import { mostrar } from '../pagina/previa-parada.ts';
import { type Medida, mediana } from './medida.ts';

/**
 * Times the page script behind one repaint of a graded or keyed video, and behind one refresh of
 * the colour instruments. The two graded measures go through a helper that mounts a bench, puts a
 * colour-corrected clip on it, opens the colour tab and hands the page to a timing function. The
 * keyed measure builds its own two-track project. The functions passed to `evaluate` run inside
 * the page, so they can use only its globals and their own arguments. Each clock starts and stops
 * there, which keeps the trip between test and browser out of the figure.
 */
export const EFEITOS: readonly Medida[] = [
  medida('prévia: script de um quadro com log, cor, curvas e LUT', 4, (pagina) =>
    mediana(() => esperar('a new frame', pagina.locator('#video').evaluate(pintarQuadroNovo))),
  ),
  medida('prévia: script do escopo mais lento com o editor de curvas, sem a leitura', 16, escopoMaisLento),
  { nome: 'prévia: script de um quadro com uma camada em chroma', unidade: 'ms', meta: 4, medir: comCamada },
];

function medida(nome: string, meta: number, medir: (pagina: Page) => Promise<number>): Medida {
  return { nome, unidade: 'ms', meta, medir: () => comClipeColorido(medir) };
}

/** With the colour tab open, and its scopes and curves folded. */
async function comClipeColorido(medir: (pagina: Page) => Promise<number>): Promise<number> {
  const { abrir, desmontar } = await montarBancada();
  try {
    const caminho = await nosVideos(video({ segundos: 3, largura: 1080, altura: 1920 }), 'com-cor.mp4');
    const cor = { exposicao: 0.5, curvaM: '0/0 0.5/0.6 1/1', lut: 'lut:Cinema/Prata.cube' };
    const clipe = { caminho, saida: 3, cor, log: 'slog3', filtro: 'cinema', chaves: [{ t: 0, escala: 1.2 }] };
    const { pagina } = await abrir();
    await porProjeto(pagina, { trilhas: [{ id: 'v', tipo: 'video', clipes: [clipe] }] });
    await mostrar(pagina, 0);
    await pagina.evaluate(() => window.selecionar({ trilha: 'v', tipo: 'clipe', indice: 0 }));
    await pagina.click('#abas-dir > [data-aba="cor"]');
    return await medir(pagina);
  } finally {
    await desmontar();
  }
}

async function comCamada(): Promise<number> {
  const { abrir, desmontar } = await montarBancada();
  try {
    const caminho = await nosVideos(video({ segundos: 3, largura: 1080, altura: 1920 }), 'com-camada.mp4');
    // Two tracks of the same film: `v0` is plain and `v1` carries an empty `chroma` object.
    const trilhas = [{}, { chroma: {} }].map((campos, i) => ({
      id: `v${i}`,
      tipo: 'video',
      clipes: [{ caminho, saida: 3, ...campos }],
    }));
    const { pagina } = await abrir();
    await porProjeto(pagina, { trilhas });
    await pagina.locator('#tela-cima').waitFor({ timeout: PRAZO_LONGO });
    return await mediana(() =>
      esperar('a new frame', pagina.locator('#video-cima').evaluate(pintarQuadroNovo)),
    );
  } finally {
    await desmontar();
  }
}

/** A frame that the GPU has not been given yet, as in playback. */
async function pintarQuadroNovo(video: HTMLVideoElement): Promise<number> {
  // Registered before the seek below: asked for afterwards, the callback could miss the frame and
  // wait for one that never comes.
  const chegou = new Promise((seguir) => video.requestVideoFrameCallback(seguir));
  // With `onseeked` cleared, a handler held there can't react to this seek before the clock
  // starts. Each run moves 0.2 s on; the six runs of `mediana` add up to 1.2 s, well inside the 3
  // s clip.
  Object.assign(video, { onseeked: null, currentTime: video.currentTime + 0.2 });
  await chegou;
  const inicio = performance.now();
  window.pintarEfeitos(window.clipeEm(0)?.c ?? null);
  return performance.now() - inicio;
}

async function escopoMaisLento(pagina: Page): Promise<number> {
  for (const titulo of ['Escopos', 'Curvas'])
    await pagina.locator('.bloco-topo', { hasText: titulo }).click();
  // Has to come before the loop: the first sample needs the real picture, and every timing after
  // it relies on the frozen one.
  await pagina.evaluate(congelarAmostra);
  const tempos: number[] = [];
  for (const botao of await pagina.locator('.escopo button').all()) {
    await botao.click();
    const atualizar = async (): Promise<number> => {
      // Waits outside the clock, which only starts inside `atualizarInstrumentos`, so work left
      // over from the click or the last run isn't counted.
      await quadros(pagina);
      return pagina.evaluate(atualizarInstrumentos);
    };
    tempos.push(await mediana(atualizar));
  }
  // Each scope has its own median, and the slowest decides: medians of 3, 9 and 5 ms give 9.
  return Math.max(...tempos);
}

/** Reading the picture takes as long as the GPU needs, so every later read gets this sample at once. */
function congelarAmostra(): void {
  // Taken while the canvas methods are still the browser's own. The replacement below sits on the
  // prototype, so it holds for all offscreen 2D contexts of this page, and lasts until the page
  // goes.
  const { dados, l, a } = window.QESC.amostrar(document.querySelector<HTMLCanvasElement>('#tela-cor'))!;
  const lida = new ImageData(dados, l, a);
  Object.assign(OffscreenCanvasRenderingContext2D.prototype, { drawImage() {}, getImageData: () => lida });
}

function atualizarInstrumentos(): number {
  const inicio = performance.now();
  window.ESCOPO.painel!.atualizar(document.querySelector<HTMLCanvasElement>('#tela-cor'), 0, true);
  window.ESCOPO.curvas!.pintar();
  return performance.now() - inicio;
}
