// The stopped preview, once everything that its frame needs has arrived.

import type { Page } from 'playwright-core';
import { quadros } from './bancada.ts';

/** Takes the needle to `t` and waits for the picture, that of a transition too, and the clip's tables. */
export async function mostrar(pagina: Page, t: number): Promise<void> {
  await levarAgulha(pagina, t);
  await pagina.waitForFunction((agulha) => {
    const c = window.clipeEm(agulha)?.c;
    const { lutCarregada, lutTecCarregada } = window.EFEITOS;
    const videos = [...document.querySelectorAll<HTMLVideoElement>('#video, #video-b[src]')];
    return (
      window.PLAYER.clipeNoAr === c?.caminho &&
      videos.every((video) => video.readyState >= video.HAVE_CURRENT_DATA && !video.seeking) &&
      (!c.cor?.lut || lutCarregada === c.cor.lut) &&
      (['nenhum', 'bruto'].includes(c.log) || lutTecCarregada?.startsWith(c.log))
    );
  }, t);
  await quadros(pagina);
}

export async function levarAgulha(pagina: Page, t: number): Promise<void> {
  await pagina.evaluate((agulha) => {
    window.QTL.cursor(agulha);
    window.reposicionar(agulha);
  }, t);
}
