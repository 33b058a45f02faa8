// What a paint of the timeline costs in a real browser, and how its thumbnails are asked for.

import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { midia, video } from '../midia.ts';
import { montarBancada, nosVideos, porProjeto, quadros } from '../pagina/bancada.ts';
import type { Medida } from './medida.ts';

/**
 * Odd, so that the median is a single sample: index 30, with 30 on either side.
 */
const PINTURAS = 61;
/**
 * Times four tracks, this makes the 1,000 clips that the measures' names promise.
 */
const POR_TRILHA = 250;
const SEGUNDOS_POR_CLIPE = 4;

const tudoAVista = (pagina: Page) => pagina.evaluate(() => window.QTL.ajustar());

export const TIMELINE: readonly Medida[] = [
  pintura('todos à vista', tudoAVista),
  pintura('todos à vista, arrastando', tudoAVista, medianaArrastando),
  pintura('todos à vista, com linhas de volume e 50 rampas', comLinhas),
  pintura('cada um com lugar para o nome', (pagina) => pagina.evaluate(() => window.QTL.escala(3.6))),
  pintura('de perto', (pagina) => pagina.evaluate(() => window.QTL.enquadrar(500, 520))),
  {
    nome: 'linha do tempo: miniaturas a caminho de uma vez, no máximo',
    unidade: 'pedidos',
    meta: 3,
    medir: () => comMilClipes(maisMiniaturasDeUmaVez),
  },
];

function pintura(
  vista: string,
  preparar: (pagina: Page) => Promise<unknown>,
  mediana = medianaDasPinturas,
): Medida {
  // The view is set first, since it decides what the page asks for. Then the requests have to die
  // down, so that arriving thumbnails and waveforms do not add paints or work to those being
  // timed.
  const medir = () =>
    comMilClipes(async (pagina) => {
      await preparar(pagina);
      await quadros(pagina);
      await semPedidos(pagina);
      return mediana(pagina);
    });
  return {
    nome: `linha do tempo: script de uma pintura de 1.000 clipes, ${vista}`,
    unidade: 'ms',
    meta: 8,
    medir,
  };
}

/** Two tracks of pictures and two of sound, all low enough to be in view and high enough for waveforms. */
async function comMilClipes(medir: (pagina: Page) => Promise<number>): Promise<number> {
  const bancada = await montarBancada();
  try {
    const filme = await nosVideos(video({ segundos: 12, largura: 320, altura: 180 }), 'filme.mp4');
    const ruido = midia('fala.wav', ['-f', 'lavfi', '-i', 'anoisesrc=d=60,tremolo=f=3:d=1']);
    const fala = await nosVideos(ruido, 'fala.wav');
    const trilhas = ['video', 'video', 'audio', 'audio'].map((tipo, n) => ({
      id: `t${n}`,
      tipo,
      clipes: Array.from({ length: POR_TRILHA }, (_, i) => ({
        caminho: tipo === 'video' ? filme : fala,
        inicio: i * SEGUNDOS_POR_CLIPE,
        entrada: i % 8,
        saida: (i % 8) + SEGUNDOS_POR_CLIPE,
      })),
    }));
    const { pagina } = await bancada.abrir();
    await pagina.evaluate(() => {
      // Browsers keep 250 resource entries by default and drop later ones. semPedidos and
      // maisMiniaturasDeUmaVez read these entries, so the room is made before the project loads.
      performance.setResourceTimingBufferSize(10_000);
      window.QTL.zoomVertical(0.7);
    });
    await porProjeto(pagina, { versao: 2, trilhas });
    return await medir(pagina);
  } finally {
    await bancada.desmontar();
  }
}

/** A node for each clip on every track, and a ramp on every tenth clip of pictures. */
async function comLinhas(pagina: Page): Promise<void> {
  await pagina.evaluate(() => {
    for (const trilha of window.APP.projeto.trilhas) {
      trilha.mostrarEnvelope = true;
      // The volume goes up and down from clip to clip: 0:0,4:1,8:0 and so on.
      trilha.envelope = trilha.clipes.map(({ inicio }, i) => `${inicio}:${i % 2}`).join(',');
      // Clips 0, 10, 20 up to 240 get a ramp, 25 on each of the two picture tracks. Its points
      // span the 4 s of SEGUNDOS_POR_CLIPE.
      for (const clipe of trilha.clipes.filter((_, i) => trilha.tipo === 'video' && i % 10 === 0))
        Object.assign(clipe, { mostrarEnvVel: true, envelopeVelocidade: '0:2,2:0.5,4:2' });
    }
  });
  await tudoAVista(pagina);
}

/** Until a second has passed in which nothing arrived, with both waveforms here. */
async function semPedidos(pagina: Page): Promise<void> {
  await pagina.waitForFunction(() => {
    const pedidos = performance
      .getEntriesByType('resource')
      .filter(({ name }) => /envelope|thumb-em/.test(name));
    // A request gets its entry only when it has finished, so one under way cannot be seen here.
    // Hence the full second of quiet, and the demand for two envelope requests, which also keeps
    // an empty list from passing as quiet.
    const ultimo = Math.max(...pedidos.map(({ startTime, duration }) => startTime + duration));
    return (
      pedidos.filter(({ name }) => name.includes('envelope')).length > 1 && performance.now() - ultimo > 1000
    );
  });
}

/** A paint begins by clearing the canvas and ends by telling its scale; the browser rasterises after it. */
function medianaDasPinturas(pagina: Page): Promise<number> {
  return esperar(
    `${PINTURAS} paints of the timeline`,
    pagina.evaluate(async (vezes) => {
      // A canvas hands out the same 2d context each time, so the clearRect replaced here is the
      // one the page's own drawing calls. The original is bound first, because the replacement
      // still has to clear.
      const pincel = document.querySelector<HTMLCanvasElement>('#tl-canvas')!.getContext('2d')!;
      const limpar = pincel.clearRect.bind(pincel);
      const duracoes: number[] = [];
      let inicio = 0;
      pincel.clearRect = (...caixa) => {
        inicio = performance.now();
        limpar(...caixa);
      };
      window.QTL.estado.aoEscala = () => duracoes.push(performance.now() - inicio);
      // Counts paints and not turns of the loop, so those the page starts by itself, as during a
      // drag, are timed too. Waiting for a frame between them lets the browser show each one.
      while (duracoes.length < vezes) {
        window.QTL.desenhar();
        await new Promise(requestAnimationFrame);
      }
      return duracoes.sort((a, b) => a - b)[vezes >> 1]!;
    }, PINTURAS),
    PRAZO_LONGO,
  );
}

async function medianaArrastando(pagina: Page): Promise<number> {
  const { x, y } = (await pagina.locator('#tl-canvas').boundingBox())!;
  await pagina.mouse.move(x + 300, y + 60);
  await pagina.mouse.down();
  // Not awaited here, so that the pointer moves while the paints are being timed. The button stays
  // down to the end; the bench is taken down afterwards.
  const arrasto = pagina.mouse.move(x + 700, y + 60, { steps: PINTURAS });
  return (await Promise.all([medianaDasPinturas(pagina), arrasto]))[0];
}

async function maisMiniaturasDeUmaVez(pagina: Page): Promise<number> {
  await pagina.evaluate(() => window.QTL.escala(600));
  // The thumbnails for the new scale must have arrived before they are counted, as only finished
  // requests have entries.
  await semPedidos(pagina);
  return pagina.evaluate(() => {
    const pedidos = performance.getEntriesByType('resource').filter(({ name }) => name.includes('thumb-em'));
    // The number under way can only rise when a request starts, so looking at the starts is enough
    // to find the maximum. One that ends just as another starts does not overlap it: 0 to 10, 5 to
    // 15 and 10 to 20 give 2, not 3.
    const aCaminhoEm = (t: number) =>
      pedidos.filter((um) => um.startTime <= t && t < um.startTime + um.duration);
    return Math.max(...pedidos.map(({ startTime }) => aCaminhoEm(startTime).length));
  });
}
