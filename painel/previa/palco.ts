// How the stage is looked at: its view zoom and its full screen. Neither touches the project.

import { limitar } from '../../comum/numeros.ts';
import { aviso } from '../app/aviso.ts';
import { elemento } from '../elementos.ts';
import { chave, T } from '../i18n.ts';
import { ampliacao } from '../kit/rodar.ts';
import { PLAYER } from './estado.ts';
import { atualizarGizmo } from './gizmo/alcas.ts';
import { aplicarFormatoNoPreview } from './quadro.ts';

const ZOOM = { menor: 0.2, maior: 3, passo: 1.07 };
const PALCO_CHEIO = 'palco-cheio';

/** Resizing a panel resizes the frame and its handles at once, without a redraw. */
export function observarPalco(): void {
  new ResizeObserver(() => {
    aplicarFormatoNoPreview();
    atualizarGizmo();
  }).observe(elemento('palco'));
}

export function ligarZoomDoPalco(): void {
  const rodar = (e: WheelEvent): void => {
    // A pinch on the trackpad arrives as a wheel turn with Control.
    if (!e.metaKey && !e.ctrlKey) return;
    e.preventDefault();
    aplicarZoomPalco(PLAYER.zoomPalco * ampliacao(e, ZOOM.passo));
  };
  elemento('palco').addEventListener('wheel', rodar, { passive: false });
}

export function restaurarZoomPalco(): void {
  aplicarZoomPalco(1);
  aviso(T('visualização em 100%'));
}

export function ligarTelaCheia(): void {
  elemento('t-tela-cheia').addEventListener('click', () => alternarTelaCheia());
  // The system takes Escape for itself; and it may arrive in full screen after the page has left again.
  document.addEventListener('fullscreenchange', () => {
    if (!document.fullscreenElement) alternarTelaCheia(false);
    else if (!emTelaCheia()) pedirAoSistema(false);
  });
}

function aplicarZoomPalco(zoom: number): void {
  PLAYER.zoomPalco = limitar(zoom, ZOOM.menor, ZOOM.maior);
  elemento('quadro').style.transform = PLAYER.zoomPalco === 1 ? '' : `scale(${PLAYER.zoomPalco})`;
  const selo = elemento('e-zoom');
  selo.textContent = `${Math.round(PLAYER.zoomPalco * 100)}%`;
  selo.classList.toggle('on', Math.abs(PLAYER.zoomPalco - 1) > 0.001);
  atualizarGizmo();
}

/** Answers the state afterwards. The frame follows by itself, since the stage's size is observed. */
export function alternarTelaCheia(ligar = !emTelaCheia()): boolean {
  if (ligar === emTelaCheia()) return ligar;
  document.body.classList.toggle(PALCO_CHEIO, ligar);
  const botao = elemento('t-tela-cheia');
  botao.classList.toggle('on', ligar);
  botao.ariaPressed = String(ligar);
  const dica = ligar ? chave('sair da tela cheia · Esc') : chave('tela cheia · F');
  // For a later change of language.
  botao.dataset.tTitle = dica;
  botao.title = T(dica);
  pedirAoSistema(ligar);
  const semFoco = (document.activeElement ?? document.body) === document.body;
  if (!ligar && semFoco) botao.focus({ preventScroll: true });
  return ligar;
}

/** True when the stage was in full screen. */
export function sairDaTelaCheia(): boolean {
  return emTelaCheia() && !alternarTelaCheia(false);
}

export function emTelaCheia(): boolean {
  return document.body.classList.contains(PALCO_CHEIO);
}

function pedirAoSistema(cheia: boolean): void {
  if (cheia === Boolean(document.fullscreenElement)) return;
  // Of the whole page, which the stage covers: with the stage alone, a dialog would take the keys unseen.
  const pedido = cheia ? document.documentElement.requestFullscreen() : document.exitFullscreen();
  // When the system refuses, the stage still fills the window.
  pedido.catch(() => {});
}
