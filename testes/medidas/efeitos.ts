// What a graded frame costs the page's thread. The drawing itself is the GPU's, and isn't counted.

import { esperar } from '../esperar.ts';
import { video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto } from '../pagina/bancada.ts';
import { mostrar } from '../pagina/previa-parada.ts';
import { type Medida, mediana } from './medida.ts';

export const EFEITOS: readonly Medida[] = [
  { nome: 'prévia: script de um quadro com log, cor, curvas e LUT', unidade: 'ms', medir: quadroComCor },
];

async function quadroComCor(): Promise<number> {
  const { abrir, desmontar } = await montarBancada();
  try {
    const caminho = await nosVideos(video({ segundos: 3, largura: 1080, altura: 1920 }), 'com-cor.mp4');
    const cor = { exposicao: 0.5, curvaM: '0/0 0.5/0.6 1/1', lut: 'lut:Cinema/Prata.cube' };
    const clipe = { caminho, saida: 3, cor, log: 'slog3', filtro: 'cinema', chaves: [{ t: 0, escala: 1.2 }] };
    const { pagina } = await abrir();
    await porProjeto(pagina, { trilhas: [{ id: 'v', tipo: 'video', clipes: [clipe] }] });
    await mostrar(pagina, 0);
    return await mediana(() => esperar('a new frame', pagina.locator('#video').evaluate(pintarQuadroNovo)));
  } finally {
    await desmontar();
  }
}

/** A frame that the GPU has not been given yet, as in playback. */
async function pintarQuadroNovo(video: HTMLVideoElement): Promise<number> {
  const chegou = new Promise((seguir) => video.requestVideoFrameCallback(seguir));
  Object.assign(video, { onseeked: null, currentTime: video.currentTime + 0.2 });
  await chegou;
  const inicio = performance.now();
  window.pintarEfeitos(window.clipeEm(0)?.c ?? null);
  return performance.now() - inicio;
}
