// Keeps media elements at their point of the timeline, and reads the time from the one that leads.
// A playing element is the clock, because forcing its time is heard as a click; the stopwatch counts
// where none plays what the timeline shows.

import type { ClipeAchado } from './cena.ts';
import { type Ancora, PLAYER } from './estado.ts';
import {
  type Candidato,
  deveBuscar,
  escolherLider,
  fatorDeChegada,
  type Marcha,
  marchaDe,
  type Trecho,
  taxaCorrigida,
  tempoNaLinha,
} from './sincronia.ts';

/** An element that runs in step with the needle, and so may lead it. */
export type Corredor = Ancora & Candidato;

/** An element's way through one clip. */
type Percurso = {
  trecho: Trecho;
  /** The element's time when it was last started or sought. */
  partida: number;
  assentado: boolean;
  /** On its rate, while it closes in. */
  fator: number;
};

let percursos = new WeakMap<HTMLMediaElement, Percurso>();

/** The point that a paused element was last sent to. Some files stop beside it, however often they are asked. */
const pontosPedidos = new WeakMap<HTMLMediaElement, number>();

/** The elements that have shown a frame of the source they hold. */
const jaMostraram = new WeakSet<HTMLMediaElement>();

/** Seconds. Times are cut to microseconds, which would leave a frame's own start in the frame before. */
const DENTRO_DO_QUADRO = 0.001;

/** Seconds that an element must have played before its clock runs evenly. */
const ARRANQUE = 0.05;

/** Where the needle stands on this frame. Reading the leader sets the stopwatch by it. */
export function tempoDaReproducao(): number {
  const { ancora, taxa, cursorBase, relogioBase } = PLAYER;
  const lido =
    ancora && taxa === 1 && corre(ancora.el) ? tempoNaLinha(ancora.clipe, ancora.el.currentTime) : null;
  if (lido === null) return cursorBase + ((performance.now() - relogioBase) / 1000) * taxa;
  // A leader that started late is waited for: a step back could cross the cut that was just made.
  acertarCronometro(Math.max(cursorBase, lido));
  return PLAYER.cursorBase;
}

/** After a jump or a change of rate: the stopwatch counts from `t`, and every element finds its point anew. */
export function recomecarRelogio(t: number): void {
  acertarCronometro(t);
  PLAYER.ancora = null;
  percursos = new WeakMap();
}

/** Has the element play its clip from the point at the needle; answers it when it may lead. */
export function acompanhar(el: HTMLMediaElement, achado: ClipeAchado, imagem: boolean): Corredor | null {
  const marcha = marchaDe(achado.c, achado.dentro);
  if (!marcha) {
    estacionar(el, pontoDoQuadro(achado));
    return null;
  }
  if (el.error || el.readyState < el.HAVE_METADATA) return null;
  const percurso = levarAoPonto(el, achado, marcha);
  const andou = corre(el) && el.currentTime - percurso.partida >= ARRANQUE * marcha.taxa;
  if (!andou || PLAYER.taxa !== 1 || PLAYER.ancora?.el === el) percurso.fator = 1;
  else if (!percurso.assentado || !marcha.fiel) {
    percurso.fator = fatorDeChegada((achado.dentro - el.currentTime) / marcha.taxa, percurso.fator !== 1);
    percurso.assentado = percurso.fator === 1;
  }
  darTaxa(el, taxaCorrigida(marcha.taxa, percurso.fator));
  return andou && marcha.fiel ? { el, clipe: percurso.trecho, imagem, assentado: percurso.assentado } : null;
}

/** Pauses the element on a second of its file. */
export function estacionar(el: HTMLMediaElement, ponto: number, folga = DENTRO_DO_QUADRO / 2): void {
  if (!el.paused) el.pause();
  percursos.delete(el);
  anotarQuadro(el);
  // One seek after another would let none of them show its picture, and Chromium sometimes never ends one that is
  // broken off. The needle's moment is shown anew when the seek has ended.
  if (el.error || el.seeking) return;
  const possivel = noArquivo(el, ponto);
  if (Math.abs(el.currentTime - possivel) <= folga) return;
  if (el.readyState > el.HAVE_NOTHING && pontosPedidos.get(el) === possivel) return;
  pontosPedidos.set(el, possivel);
  el.currentTime = possivel;
}

/** The second to pause on for the clip's frame at that moment; backward, the frame that ends there. */
export function pontoDoQuadro({ c, dentro }: ClipeAchado): number {
  const recua = c.reverso && dentro > c.entrada + DENTRO_DO_QUADRO;
  return dentro + (recua ? -DENTRO_DO_QUADRO : DENTRO_DO_QUADRO);
}

/**
 * Whether a picture can be taken from this element. One that seeks keeps its last frame until the next
 * arrives: dropping the colour meanwhile would make every scrub flicker. Of one whose file has failed, Chromium
 * refuses even the frame that it still shows.
 */
export function temQuadro(video: HTMLVideoElement): boolean {
  anotarQuadro(video);
  return !video.error && video.videoWidth > 0 && jaMostraram.has(video);
}

/** Chooses the clock for the next frame, among what runs at timeline second `t`. */
export function elegerLider(corredores: readonly Corredor[], t: number): void {
  const anterior = PLAYER.ancora?.el;
  const lider = PLAYER.taxa === 1 ? escolherLider(corredores, anterior) : null;
  PLAYER.ancora = lider;
  if (!lider || lider.el === anterior) return;
  acertarCronometro(t);
  for (const { el } of corredores) {
    const percurso = percursos.get(el);
    if (percurso) percurso.assentado = el === lider.el;
  }
}

/** For an element that will hold another file. */
export function esquecerElemento(el: HTMLMediaElement): void {
  percursos.delete(el);
  pontosPedidos.delete(el);
  jaMostraram.delete(el);
}

export function darTaxa(el: HTMLMediaElement, taxa: number): void {
  if (el.playbackRate !== taxa) el.playbackRate = taxa;
}

export function tocarMidia(el: HTMLMediaElement): void {
  pontosPedidos.delete(el);
  // Playing an element at its end would start its file over. A refusal is asked again on the next frame.
  if (el.paused && !el.ended) el.play().catch(() => {});
}

/** Before every seek, after which the element no longer tells that it has a frame. */
function anotarQuadro(el: HTMLMediaElement): void {
  if (el.readyState >= el.HAVE_CURRENT_DATA) jaMostraram.add(el);
  else if (el.readyState === el.HAVE_NOTHING) jaMostraram.delete(el);
}

function acertarCronometro(t: number): void {
  PLAYER.cursorBase = t;
  PLAYER.relogioBase = performance.now();
}

function corre(el: HTMLMediaElement): boolean {
  return !el.paused && !el.ended && !el.seeking && el.readyState >= el.HAVE_CURRENT_DATA;
}

function levarAoPonto(el: HTMLMediaElement, { c, dentro }: ClipeAchado, { taxa }: Marcha): Percurso {
  anotarQuadro(el);
  const { inicio, entrada, velocidade } = c;
  const trecho = { inicio, entrada, velocidade };
  const anterior = el.paused ? undefined : percursos.get(el);
  const percurso = anterior ?? { trecho, partida: el.currentTime, assentado: false, fator: 1 };
  const salto = !anterior || !mesmoTrecho(anterior.trecho, trecho);
  const ponto = noArquivo(el, dentro);
  if (deveBuscar(ponto - el.currentTime, taxa, { salto, buscando: el.seeking })) {
    el.currentTime = noArquivo(el, dentro + DENTRO_DO_QUADRO);
    Object.assign(percurso, { partida: ponto, assentado: false });
  }
  // One that ran out of data comes back late.
  if (el.readyState < el.HAVE_FUTURE_DATA) percurso.assentado = false;
  percurso.trecho = trecho;
  percursos.set(el, percurso);
  tocarMidia(el);
  return percurso;
}

function mesmoTrecho(a: Trecho, b: Trecho): boolean {
  return a.inicio === b.inicio && a.entrada === b.entrada && a.velocidade === b.velocidade;
}

/** An element stops at the end of its file, and a point beyond would be sought again and again. */
function noArquivo(el: HTMLMediaElement, ponto: number): number {
  return Math.min(ponto, el.duration || Number.POSITIVE_INFINITY);
}
