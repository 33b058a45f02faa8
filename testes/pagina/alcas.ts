// A hand on the stage's transform handles: real pointer input.

import type { Page } from 'playwright-core';
import { soltar } from './mao.ts';

/** The middle of an element on screen. */
export async function meioDe(pagina: Page, seletor: string): Promise<{ x: number; y: number }> {
  const { x, y, width, height } = (await pagina.locator(seletor).boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

/** Presses the middle of an element and goes so many pixels, without letting go. */
export async function pegar(pagina: Page, seletor: string, dx: number, dy: number): Promise<void> {
  const { x, y } = await meioDe(pagina, seletor);
  await pagina.mouse.move(x, y);
  await pagina.mouse.down();
  await pagina.mouse.move(x + dx, y + dy, { steps: 3 });
}

export async function puxar(pagina: Page, seletor: string, dx: number, dy: number): Promise<void> {
  await pegar(pagina, seletor, dx, dy);
  await soltar(pagina);
}

/** Of the track `v`. */
export function selecionarClipe(pagina: Page, indice: number): Promise<void> {
  return pagina.evaluate((i) => window.selecionar({ trilha: 'v', tipo: 'clipe', indice: i }), indice);
}
