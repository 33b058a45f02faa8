// The picture of the preview: which file the element on show holds, where it stands, its blurred copy,
// and what the stage says while there is nothing to see.

import type { Clipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { nomeDoArquivo } from '../kit/formatar.ts';
import type { ClipeAchado } from './cena.ts';
import { fundoNoAr, PLAYER, videoNoAr } from './estado.ts';
import {
  descartarMidia,
  dizerPreparo,
  esquecerFalha,
  fonteDe,
  motivoDaFalha,
  type OndeFalhou,
  recorrerAoProxy,
  relatarFalha,
  temFonte,
} from './fontes.ts';
import { mixarClipe } from './mixer.ts';
import { exigirFonte, falhaDoProxy } from './proxies.ts';
import { mostrarQuadroParado, tirarQuadroParado } from './quadro-parado.ts';
import { reexibir, reexibirComQuadro } from './reexibir.ts';
import { acompanhar, type Corredor, darTaxa, estacionar, pontoDoQuadro, tocarMidia } from './relogio.ts';
import { assumirReserva, temFundo } from './reserva.ts';

/** Seconds that the blurred copy may be off the picture while both play. */
const DESVIO_DO_FUNDO = 0.25;

/** Shows a clip at timeline second `t`, or the black of a gap; answers the element when it may be the clock. */
export function mostrarImagem(achado: ClipeAchado | null, t: number, tocando: boolean): Corredor | null {
  if (!achado) {
    esvaziarImagem();
    const vazio = APP.projeto.trilhas.every(({ clipes }) => !clipes.length);
    dizerNoPalco(vazio ? T('Arraste os clipes para a linha do tempo') : null);
    return null;
  }
  const { caminho } = achado.c;
  if (!temFonte(videoNoAr(), caminho)) {
    if (!exigirFonte(caminho)) {
      aguardarProxy(achado, tocando);
      return null;
    }
    abrir(achado);
  }

  const video = videoNoAr();
  if (recorrerAoProxy(video, caminho)) {
    dizerPreparo(caminho, T('preparando prévia leve'));
    esvaziarImagem();
    return mostrarImagem(achado, t, tocando);
  }
  if (video.error) {
    mostrarFalha(achado.c, motivoDaFalha(video), 'navegador');
    return null;
  }
  mixarClipe(video, achado, t);
  if (video.readyState >= video.HAVE_CURRENT_DATA) {
    dizerNoPalco(null);
    esquecerFalha(achado.c);
  } else if (video.readyState === video.HAVE_NOTHING) {
    dizerNoPalco(T('preparando…'), caminho);
  }
  let corredor: Corredor | null = null;
  if (tocando) corredor = acompanhar(video, achado, true);
  else estacionar(video, pontoDoQuadro(achado));
  acompanharFundo(video, caminho);
  return corredor;
}

export function pausarImagem(): void {
  videoNoAr().pause();
  fundoNoAr().pause();
  elemento('video-cima').pause();
  elemento('video-mascara').pause();
}

export function esvaziarImagem(): void {
  descartarMidia(videoNoAr());
  descartarMidia(fundoNoAr());
  PLAYER.clipeNoAr = null;
}

/** `arquivo` is the one that a still frame on the stage may belong to. */
function dizerNoPalco(texto: string | null, arquivo?: string): void {
  tirarQuadroParado(arquivo);
  const aviso = elemento('palco-vazio');
  if (aviso.hidden !== (texto === null)) aviso.hidden = texto === null;
  if (texto !== null && aviso.textContent !== texto) aviso.textContent = texto;
}

function aguardarProxy(achado: ClipeAchado, tocando: boolean): void {
  const { c } = achado;
  const motivo = falhaDoProxy(c.caminho);
  if (motivo) {
    mostrarFalha(c, motivo, 'motor');
    return;
  }
  pausarImagem();
  dizerNoPalco(T('preparando a prévia…'), c.caminho);
  mostrarQuadroParado(achado, tocando);
}

function abrir(achado: ClipeAchado): void {
  const { caminho } = achado.c;
  if (!assumirReserva(caminho)) carregar(videoNoAr(), caminho, pontoDoQuadro(achado));
  PLAYER.clipeNoAr = caminho;
  const video = videoNoAr();
  // The needle may have gone on meanwhile, and the colour layer needs the frame that has come.
  video.onloadeddata = video.onseeked = reexibirComQuadro;
  video.onerror = reexibir;
}

function carregar(el: HTMLVideoElement, caminho: string, ponto: number): void {
  el.src = fonteDe(caminho);
  // Told before it loads, the element never shows the file's first frame on the way.
  estacionar(el, ponto);
}

function mostrarFalha(c: Clipe, motivo: string, onde: OndeFalhou): void {
  pausarImagem();
  dizerNoPalco(`${nomeDoArquivo(c.caminho)}: ${motivo}`);
  relatarFalha(c, motivo, onde);
}

function acompanharFundo(video: HTMLVideoElement, caminho: string): void {
  const fundo = fundoNoAr();
  if (!temFundo()) {
    descartarMidia(fundo);
    return;
  }
  if (recorrerAoProxy(fundo, caminho)) descartarMidia(fundo);
  if (!temFonte(fundo, caminho)) {
    if (!exigirFonte(caminho)) return;
    carregar(fundo, caminho, video.currentTime);
  }
  // The picture may have gone on while the copy was seeking.
  fundo.onseeked = reexibir;
  if (video.paused) estacionar(fundo, video.currentTime);
  if (video.paused || fundo.error) return;
  const longe = Math.abs(fundo.currentTime - video.currentTime) > DESVIO_DO_FUNDO;
  if (longe && !fundo.seeking) fundo.currentTime = video.currentTime;
  darTaxa(fundo, video.playbackRate);
  tocarMidia(fundo);
}
