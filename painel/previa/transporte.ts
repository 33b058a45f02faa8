// Play, stop, the shuttle, and moving the needle from outside the timeline.

import { FRESTA } from '../../comum/limites.ts';
import { fimDoClipe } from '../../comum/projeto.ts';
import { aviso, recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { selecionados } from '../app/selecao.ts';
import { VISTAS } from '../app/vistas.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { mmss } from '../kit/formatar.ts';
import { cursor, duracaoTotal } from '../timeline.ts';
import { PLAYER } from './estado.ts';
import { pausarImagem } from './imagem.ts';
import { atualizarMedidores } from './medidores.ts';
import { acordarMixer } from './mixer.ts';
import { irPara } from './mostrar.ts';
import { recomecarRelogio, tempoDaReproducao } from './relogio.ts';
import { proximaTaxa } from './sincronia.ts';
import { pausarSons } from './sons.ts';

/** Seconds before the end from which play starts over. */
const QUASE_NO_FIM = 0.05;

/** Seconds. Who has put the needle there goes on working there. */
const UM_QUADRO = 0.04;

/** Milliseconds that the loop waits for an animation frame. The window may be hidden during the wait. */
const PRAZO_DO_QUADRO = { oculta: 16, visivel: 200 };

export function tocar(): void {
  if (PLAYER.tocando) parar();
  else comecar();
}

export function comecar(): void {
  iniciar(1);
}

function iniciar(taxa: number): void {
  if (PLAYER.tocando) return;
  acordarMixer();
  const total = duracaoTotal();
  if (total <= 0) {
    recusarAcao(T('Sem clipes'));
    return;
  }
  // Backward the way leads on from the end, whose own moment shows nothing any more.
  if (taxa < 0) cursor(Math.min(cursor(), total - FRESTA));
  else if (cursor() >= total - QUASE_NO_FIM) cursor(0);
  PLAYER.tocando = true;
  PLAYER.taxa = taxa;
  pintarBotaoDeTocar();
  reposicionar(cursor());
  pedirPasso(total);
}

/** Where the needle stands at this moment, between two frames too; null unless the film plays at its own pace. */
export function agulhaTocando(): number | null {
  return PLAYER.tocando && PLAYER.taxa === 1 ? tempoDaReproducao() : null;
}

export function parar(): void {
  if (!PLAYER.tocando) return;
  PLAYER.tocando = false;
  PLAYER.ancora = null;
  cancelarPasso();
  pintarBotaoDeTocar();
  pausarImagem();
  pausarSons();
  atualizarMedidores();
  // The shuttle leaves the picture up to half a second off. At the end the last frame stays.
  if (cursor() < duracaoTotal()) irPara(cursor());
  VISTAS.aoMoverAgulha();
}

/** For a move of the needle that an edit makes, or that shows what was chosen: no hand has taken it there. */
export function acompanharCom(t: number): void {
  const daMao = cursor() !== PLAYER.tocouAte && Math.abs(t - cursor()) < UM_QUADRO;
  mostrarAgulhaEm(cursor(t));
  if (!daMao) PLAYER.tocouAte = cursor();
}

/** For every other move of the needle outside the play loop. */
export function reposicionar(t: number): void {
  // Before the panels are painted, which ask it.
  notarSeSaiu(t);
  mostrarAgulhaEm(t);
}

/** Who still looks at a selected clip goes on with it, also once an edit has taken it from under the needle. */
function notarSeSaiu(t: number): void {
  APP.agulhaSaiu = !selecionados().some(({ clipe }) => clipe.inicio <= t && t < fimDoClipe(clipe));
}

/** Playback goes on from there. */
function mostrarAgulhaEm(t: number): void {
  if (t !== PLAYER.tocouAte) PLAYER.tocouAte = null;
  recomecarRelogio(t);
  pintarTempo(t);
  irPara(t);
  VISTAS.aoMoverAgulha();
}

export function atalhoL(): void {
  mudarTaxa(proximaTaxa(PLAYER.tocando ? PLAYER.taxa : 0, 1));
}

export function atalhoJ(): void {
  mudarTaxa(proximaTaxa(PLAYER.tocando ? PLAYER.taxa : 0, -1));
}

export function pintarBotaoDeTocar(): void {
  elemento('t-tocar').replaceChildren(ic(PLAYER.tocando ? 'pausar' : 'tocar', 22));
}

function mudarTaxa(nova: number): void {
  iniciar(nova);
  if (!PLAYER.tocando) return;
  PLAYER.taxa = nova;
  // The new rate must not multiply the time already played.
  reposicionar(cursor());
  aviso(nova === 1 ? '' : `${nova < 0 ? '◀ ' : ''}${Math.abs(nova)}×`);
}

/** A hidden window gets no animation frames, while its elements would play on past every cut. */
function pedirPasso(total: number): void {
  cancelarPasso();
  const seguir = (): void => passo(total);
  PLAYER.quadro = {
    animacao: requestAnimationFrame(seguir),
    prazo: window.setTimeout(seguir, PRAZO_DO_QUADRO[document.hidden ? 'oculta' : 'visivel']),
  };
}

function cancelarPasso(): void {
  if (!PLAYER.quadro) return;
  cancelAnimationFrame(PLAYER.quadro.animacao);
  clearTimeout(PLAYER.quadro.prazo);
  PLAYER.quadro = null;
}

function passo(total: number): void {
  const lido = tempoDaReproducao();
  const t = cursor(Math.min(lido, total));
  PLAYER.tocouAte = t;
  notarSeSaiu(t);
  pintarTempo(t);
  if (PLAYER.taxa < 0 ? lido <= 0 : lido >= total) {
    parar();
    return;
  }
  // Asked for first: a frame that fails to paint must not leave the transport running without a loop.
  pedirPasso(total);
  irPara(t);
}

function pintarTempo(t: number): void {
  elemento('t-tempo').textContent = mmss(t);
}
