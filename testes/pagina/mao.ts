// A hand on the page: real pointer input, that of a person. It moves by a pixel in each press, and scrolls as a trackpad does. On the
// timeline it is aimed in seconds and in pixels from the canvas's top.

import type { Page } from 'playwright-core';
import { esperar } from '../esperar.ts';
import { quadros } from './bancada.ts';

export type Lugar = readonly [segundos: number, y: number];

export type Ponto = { x: number; y: number };

/** Presses there, and doesn't let go. */
export async function apertar(pagina: Page, { x, y }: Ponto): Promise<void> {
  await pagina.mouse.move(x, y);
  await pagina.mouse.down();
  await pagina.mouse.move(x + 1, y + 1);
  await pagina.mouse.move(x, y);
}

/** One stroke on a trackpad: the fingers, and the events in which it runs out. */
export async function rolar(pagina: Page, { x, y }: Ponto, sentido = 1): Promise<void> {
  await pagina.mouse.move(x, y);
  for (const dy of [8, 30, 24, 7, 1]) await pagina.mouse.wheel(0, sentido * dy);
}

export async function apontar(pagina: Page, lugar: Lugar): Promise<Ponto> {
  const { x, y } = await pagina.evaluate(([segundos, abaixo]) => {
    const { left, top } = document.querySelector('#tl-canvas')!.getBoundingClientRect();
    return { x: left + window.QTL.px(segundos), y: top + abaixo };
  }, lugar);
  await pagina.mouse.move(x, y);
  return { x, y };
}

/** Presses at the first place and goes through the others, without letting go. */
export async function segurar(pagina: Page, de: Lugar, ...caminho: Lugar[]): Promise<void> {
  await apertar(pagina, await apontar(pagina, de));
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
