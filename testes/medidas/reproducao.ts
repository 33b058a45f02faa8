// How the preview plays: frames lost, the wait after a jump, and what a long session leaves behind.

import type { Page } from 'playwright-core';
import { esperar, PRAZO_LONGO } from '../esperar.ts';
import { video } from '../midia.ts';
import { montarBancada, nosVideos, type OpcoesDaPagina } from '../pagina/bancada.ts';
import { montarEdicao, somMarcado } from '../pagina/marcados.ts';
import { type Medida, mediana } from './medida.ts';

type Vivos = { midias: number; nos: number; texturas: number };

declare global {
  interface Window {
    contarVivos: () => Vivos;
  }
}

/**
 * Keyed by Vivos, so a new count does not compile until it has a label here.
 */
const SOBRAS: Record<keyof Vivos, string> = {
  midias: 'elementos de mídia',
  nos: 'nós de áudio',
  texturas: 'texturas',
};

/**
 * One run of the jumps serves the three measures made from it: the first to be asked starts it and
 * the others wait for the same promise.
 */
let sobras: Promise<Vivos> | undefined;

export const REPRODUCAO: readonly Medida[] = [
  {
    nome: 'prévia: 8 s com quatro trilhas de som',
    unidade: 'quadros perdidos',
    meta: 0,
    medir: () => naPagina(perdidos),
  },
  { nome: 'prévia: salto para outro arquivo', unidade: 'ms', meta: 150, medir: () => naPagina(salto) },
  ...(['midias', 'nos', 'texturas'] as const).map((oQue) => ({
    nome: 'prévia: 300 saltos contra 30',
    unidade: `${SOBRAS[oQue]} a mais`,
    meta: 0,
    async medir() {
      // The counters go in through addInitScript, before the page's own code runs; resources made
      // earlier would be missed.
      sobras ??= naPagina(sobrasDosSaltos, { antes: (pagina) => pagina.addInitScript(vigiarRecursos) });
      return (await sobras)[oQue];
    },
  })),
];

async function naPagina<T>(medir: (pagina: Page) => Promise<T>, opcoes?: OpcoesDaPagina): Promise<T> {
  const { abrir, desmontar } = await montarBancada();
  try {
    // The await is needed: without it the finally block would take the bench down while the
    // measure is still running.
    return await medir((await abrir(opcoes)).pagina);
  } finally {
    await desmontar();
  }
}

/**
 * The film is encoded once and handed over under several names, so that the page has to treat each
 * as a file of its own.
 */
function filmes(quantos: number): Promise<string[]> {
  const filme = video({ segundos: 10, largura: 540, altura: 960 });
  return Promise.all(Array.from({ length: quantos }, (_, i) => nosVideos(filme, `filme-${i}.mp4`)));
}

async function perdidos(pagina: Page): Promise<number> {
  const [filme = ''] = await filmes(1);
  const sons = await Promise.all([1, 2, 3, 4].map((i) => somMarcado(`som-${i}.wav`)));
  const trilha = (tipo: string, caminho: string) => ({ tipo, clipes: [{ caminho, saida: 10 }] });
  const trilhas = [trilha('video', filme), ...sons.map((som) => trilha('audio', som))];
  await montarEdicao(pagina, trilhas, { formato: '9:16' });
  await pagina.locator('#palco-vazio').waitFor({ state: 'hidden' });
  await pagina.keyboard.press('Space');
  // Stops two seconds before the clips end. Looking every 250 ms, rather than at each frame as
  // Playwright does by default, keeps the check itself from disturbing the playback.
  await pagina.waitForFunction(() => window.QTL.cursor() > 8, null, { polling: 250 });
  return pagina
    .locator('#video')
    .evaluate((el: HTMLVideoElement) => el.getVideoPlaybackQuality().droppedVideoFrames);
}

/** Until the frame is handed to the compositor. */
async function salto(pagina: Page): Promise<number> {
  // Three files back to back: 0 to 10 s, 10 to 20 and 20 to 30.
  const clipes = (await filmes(3)).map((caminho, i) => ({ caminho, inicio: i * 10, saida: 10 }));
  await montarEdicao(pagina, [{ tipo: 'video', clipes }], { formato: '9:16' });
  let vez = 0;
  return mediana(() =>
    esperar(
      'the frame after a seek',
      pagina.evaluate(
        async (t) => {
          const inicio = performance.now();
          window.reposicionar(window.QTL.cursor(t));
          const el = document.querySelector<HTMLVideoElement>('#video')!;
          for (;;) {
            const tempo = await new Promise<number>((visto) =>
              el.requestVideoFrameCallback((_, { mediaTime }) => visto(mediaTime)),
            );
            // Each clip starts at the beginning of its file, so the place in the film is t modulo
            // 10: 15.3 on the timeline is 5.3 in the second file. Frames more than 0.05 s away
            // from it are passed over and the next one is awaited.
            if (Math.abs(tempo - (t % 10)) < 0.05) return performance.now() - inicio;
          }
        },
        (++vez % 3) * 10 + 5.3,
      ),
    ),
  );
}

/** Both counts are taken at the same place of the timeline, so that as many clips lie near the needle. */
async function sobrasDosSaltos(pagina: Page): Promise<Vivos> {
  const [arquivos, som] = await Promise.all([filmes(3), somMarcado('som.wav')]);
  // 300 clips of 4 s each, 20 minutes in all.
  const fila = (clipe: (i: number) => { caminho: string }) =>
    Array.from({ length: 300 }, (_, i) => ({ ...clipe(i), inicio: i * 4, saida: 4 }));
  // Files go round in threes and curves in fours, with middle points from 0.3 to 0.6, so a pair of
  // file and curve comes back only after 12 clips.
  const colorido = (i: number) => ({
    caminho: arquivos[i % 3]!,
    cor: { curvaM: `0/0 0.5/0.${3 + (i % 4)} 1/1` },
  });
  await montarEdicao(pagina, [
    { tipo: 'video', clipes: fila(colorido) },
    { tipo: 'audio', clipes: fila(() => ({ caminho: som })) },
  ]);
  const saltar = (quantos: number): Promise<Vivos> =>
    esperar(
      `a picture after each of ${quantos} seeks`,
      pagina.evaluate(async (total) => {
        // Counting down makes every run end with falta at 0, on clip 150 at 601 s, however many
        // jumps it has. A run of 30 begins at clip 53, at 213 s. As 7 and 300 share no factor, no
        // clip comes twice in a run of up to 300 jumps.
        for (let falta = total - 1; falta >= 0; falta--) {
          window.reposicionar(window.QTL.cursor(((150 + falta * 7) % 300) * 4 + 1));
          // At least one frame goes by before readyState is read, which gives the page a chance to
          // act on the jump. From 2 on, the element has a picture for its current position.
          do await new Promise(requestAnimationFrame);
          while (document.querySelector<HTMLVideoElement>('#video')!.readyState < 2);
        }
        return window.contarVivos();
      }, quantos),
      PRAZO_LONGO,
    );
  // The elements of the array are evaluated in order, so the 270 jumps follow the first 30 in the
  // same page. What the first 30 leave behind, such as resources kept for reuse, is the baseline;
  // only growth beyond it counts.
  const [antes, depois] = [await saltar(30), await saltar(270)];
  return {
    midias: depois.midias - antes.midias,
    nos: depois.nos - antes.nos,
    texturas: depois.texturas - antes.texturas,
  };
}

/** Runs in the page before its own script: counts at the platform, not in the player's books. */
function vigiarRecursos(): void {
  // Sets count each object once, however often it is connected. They also keep it from being
  // collected, so something the page drops without disconnecting or deleting it stays in the
  // count.
  const vivos = { midias: new Set<unknown>(), nos: new Set<unknown>(), texturas: new Set<unknown>() };
  const vigiar = (
    dono: object,
    nome: string,
    ver: (alvo: unknown, args: unknown[], feito: unknown) => void,
  ): void => {
    // The original runs first, with the same receiver and arguments, and its result is passed on,
    // so the page notices no difference. If it throws, nothing is counted.
    const original = Reflect.get(dono, nome);
    Reflect.set(dono, nome, function (this: unknown, ...args: unknown[]) {
      const feito = Reflect.apply(original, this, args);
      ver(this, args, feito);
      return feito;
    });
  };
  vigiar(AudioContext.prototype, 'createMediaElementSource', (_, [el]) => vivos.midias.add(el));
  vigiar(AudioNode.prototype, 'connect', (no) => vivos.nos.add(no));
  // Only a call without arguments cuts all outputs of a node. With a destination given, others may
  // remain, so the node still counts.
  vigiar(AudioNode.prototype, 'disconnect', (no, args) => args.length === 0 && vivos.nos.delete(no));
  vigiar(WebGL2RenderingContext.prototype, 'createTexture', (_gl, _, textura) => vivos.texturas.add(textura));
  vigiar(WebGL2RenderingContext.prototype, 'deleteTexture', (_, [textura]) => vivos.texturas.delete(textura));
  window.contarVivos = () => {
    // An element can be both in the document and among those feeding the audio; the set counts it
    // once. Those without a src attribute are left out, so an emptied element kept for later is
    // not a leftover.
    const todas = new Set([...vivos.midias, ...document.querySelectorAll('video')]);
    const carregadas = [...todas].filter((el) => el instanceof Element && el.hasAttribute('src'));
    return { midias: carregadas.length, nos: vivos.nos.size, texturas: vivos.texturas.size };
  };
}
