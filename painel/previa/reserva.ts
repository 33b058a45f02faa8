// Opens the next file ahead of its cut in a second element, which then takes the place of the one on show.
// Giving one element a new source costs over 100 ms without picture and sound.

import { APP } from '../app/estado.ts';
import { proximaFonte } from './cena.ts';
import { fundoNoAr, PLAYER, videoNoAr } from './estado.ts';
import { aposentarMidia, fonteDe, novoVideo, temFonte } from './fontes.ts';
import { mixarClipe } from './mixer.ts';
import { exigirFonte } from './proxies.ts';
import { encaixeNoPalco } from './quadro.ts';
import { estacionar, pontoDoQuadro } from './relogio.ts';

/** `fundo` is loaded only when the project's fit shows the blurred copy. */
let reserva: { video: HTMLVideoElement; fundo: HTMLVideoElement } | null = null;

/** Seconds. */
const ANTECEDENCIA = 2;

/** Keeps the file that follows timeline second `t` open on its first frame; only playback opens one. */
export function prepararReserva(t: number, tocando: boolean): void {
  const proximo = proximaFonte(APP.projeto.trilhas, t, ANTECEDENCIA, PLAYER.clipeNoAr);
  if (reserva && !(proximo && temFonte(reserva.video, proximo.c.caminho))) soltarReserva();
  if (!tocando || !proximo || !exigirFonte(proximo.c.caminho)) return;

  reserva ??= { video: criarVideo(false), fundo: criarVideo(true) };
  const { video, fundo } = reserva;
  for (const el of temFundo() ? [video, fundo] : [video]) {
    if (!el.hasAttribute('src')) el.src = fonteDe(proximo.c.caminho);
    estacionar(el, pontoDoQuadro(proximo));
  }
  mixarClipe(video, proximo, proximo.c.inicio);
}

/** Puts the elements that were opened ahead on show; false when they don't hold this file. */
export function assumirReserva(caminho: string): boolean {
  // One that failed while nobody listened is opened again on show, where its failure is told.
  if (!reserva || reserva.video.error || !temFonte(reserva.video, caminho)) return false;
  substituir(videoNoAr(), reserva.video);
  substituir(fundoNoAr(), reserva.fundo);
  reserva = null;
  return true;
}

export function temFundo(): boolean {
  return encaixeNoPalco() === 'desfoque';
}

function soltarReserva(): void {
  for (const el of Object.values(reserva ?? {})) aposentarMidia(el);
  reserva = null;
}

function criarVideo(muted: boolean): HTMLVideoElement {
  return Object.assign(novoVideo(), { muted, playsInline: true, preload: 'auto' });
}

function substituir(antigo: HTMLVideoElement, novo: HTMLVideoElement): void {
  novo.id = antigo.id;
  novo.className = antigo.className;
  novo.style.cssText = antigo.style.cssText;
  antigo.replaceWith(novo);
  aposentarMidia(antigo);
}
