// What the tests of the chrome share: a small edit, and ways to read the page.

import type { Page } from 'playwright-core';
import { video } from '../midia.ts';
import { nosVideos, porProjeto } from './pagina.ts';

let filme: Promise<string> | undefined;

/** At 25 frames a second: clips at 0 and 5 s on "v", a sound at 2 s on "a", a card from 7 to 9 s on "t". */
export async function porEdicao(pagina: Page): Promise<void> {
  filme ??= nosVideos(video({ segundos: 2 }), 'filme.mp4');
  const caminho = await filme;
  const clipes = (...inicios: number[]) => inicios.map((inicio) => ({ caminho, inicio, saida: 1 }));
  await porProjeto(pagina, {
    fps: 25,
    trilhas: [
      { id: 'v', tipo: 'video', clipes: clipes(0, 5) },
      { id: 'a', tipo: 'audio', volume: 0.8, clipes: clipes(2) },
      { id: 't', tipo: 'texto', textos: [{ texto: 'Oi', inicio: 7, fim: 9 }] },
    ],
  });
}

/** Clicks the timeline in the middle of a track's row. */
export async function clicarNaTimeline(
  pagina: Page,
  trilha: number,
  segundo: number,
  clickCount = 1,
): Promise<void> {
  const position = await pagina.evaluate(
    ({ trilha, segundo }) => ({
      x: window.QTL.px(segundo),
      y: (window.QTL.topoDe(trilha) + window.QTL.topoDe(trilha + 1)) / 2,
    }),
    { trilha, segundo },
  );
  await pagina.click('#tl-canvas', { position, clickCount });
}

export function textos(pagina: Page, seletor: string): Promise<string[]> {
  return pagina.locator(`${seletor}:visible`).allTextContents();
}

export async function focoEm(pagina: Page, seletor: string): Promise<void> {
  await pagina.locator(seletor).and(pagina.locator(':focus')).waitFor();
}

export async function teclar(pagina: Page, ...teclas: string[]): Promise<void> {
  for (const tecla of teclas) await pagina.keyboard.press(tecla);
}
