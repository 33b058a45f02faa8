// A hand on the timeline: real pointer input, aimed in seconds and in pixels from the canvas's top.

import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { quadros } from './bancada.ts';

export type Lugar = readonly [segundos: number, y: number];

export async function apontar(pagina: Page, lugar: Lugar): Promise<void> {
  const { x, y } = await pagina.evaluate(([segundos, abaixo]) => {
    const { left, top } = document.querySelector('#tl-canvas')!.getBoundingClientRect();
    return { x: left + window.QTL.px(segundos), y: top + abaixo };
  }, lugar);
  await pagina.mouse.move(x, y);
}

/** Presses at the first place and goes through the others, without letting go. */
export async function segurar(pagina: Page, de: Lugar, ...caminho: Lugar[]): Promise<void> {
  await apontar(pagina, de);
  await pagina.mouse.down();
  for (const lugar of caminho) await apontar(pagina, lugar);
}

/** Until the gesture has been recorded, which happens on a timer after the release. */
export async function soltar(pagina: Page): Promise<void> {
  await pagina.mouse.up();
  await assentar(pagina);
}

export async function assentar(pagina: Page): Promise<void> {
  await esperar(
    "the page's pending timers",
    pagina.evaluate(() => new Promise((seguir) => setTimeout(seguir))),
  );
  await quadros(pagina, 1);
}

/** With one place, a click. */
export async function arrastar(pagina: Page, de: Lugar, ...caminho: Lugar[]): Promise<void> {
  await segurar(pagina, de, ...caminho);
  await soltar(pagina);
}

export async function comTecla(pagina: Page, tecla: string, acao: () => Promise<unknown>): Promise<void> {
  await pagina.keyboard.down(tecla);
  await acao();
  await pagina.keyboard.up(tecla);
}
