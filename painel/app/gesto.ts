// Drags on the timeline and the stage change the project at every move, outside any edit step. This
// photographs it at the press and makes all that happened until the release one undo step.

import { digitandoNumero } from '../controles.ts';
import { alvoEm } from '../kit/el.ts';
import { APP, type Passo } from './estado.ts';
import {
  concluirEdicao,
  depoisDeEditar,
  type Foto,
  fotografar,
  pintarDesfazer,
  ROTULO_DO_GESTO,
  registrarPasso,
} from './passos.ts';
import { VISTAS } from './vistas.ts';

const VIGIADO = '#tl, #palco, #giro';
/** The layer of the marked stretch: removing the stretch is an edit step of its own. */
const NAO_VIGIADO = '#tl-trecho';

/** The stacks are never changed in place, so these stay as they were at the press. */
let gesto: { foto: Foto; desfazer: Passo[]; refazer: Passo[] } | null = null;
let apertado = false;

/** `antesDoGesto` records whatever is still open, so that the gesture's step holds the gesture alone. */
export function ligarVigiaDeGesto(antesDoGesto: () => void): void {
  const primeiro = { capture: true };
  window.addEventListener('pointerdown', (e) => apertar(e, antesDoGesto), primeiro);
  window.addEventListener('pointerup', soltar, primeiro);
  window.addEventListener('pointercancel', soltar, primeiro);
  window.addEventListener('blur', soltar);
  // The system's own menus and pickers swallow the release.
  window.addEventListener('pointermove', (e) => apertado && e.buttons === 0 && soltar(), primeiro);
}

/** Anywhere on the page. */
export function ponteiroApertado(): boolean {
  return apertado;
}

export function gestoEmCurso(): boolean {
  return gesto !== null;
}

/** A drag holds the project's own records, so the project must not be replaced or saved meanwhile. */
export function arrastoEmCurso(): boolean {
  return ponteiroApertado() || gestoEmCurso();
}

/** Resolves when no drag is in progress. For an edit that nobody made by hand: its step would end the drag. */
export async function semArrasto(): Promise<void> {
  while (arrastoEmCurso()) await new Promise(requestAnimationFrame);
}

/** Gives the gesture in progress the name that its undo step will have. */
export function nomearGesto(rotulo: string): void {
  if (gesto) gesto.foto.rotulo = rotulo;
}

/**
 * Ends the drag in progress and records one undo step for all that it has changed. Undo steps recorded since the
 * press are folded into that step, which takes the label of the last one.
 */
export function encerrarGesto(): void {
  if (!gesto) return;
  const { foto, desfazer, refazer } = gesto;
  gesto = null;
  // What a drag changed from here on would be in no step.
  VISTAS.abandonarArrasto();
  const ultimo = APP.desfazer.at(-1);
  const rotulo = ultimo && !desfazer.includes(ultimo) ? ultimo.rotulo : foto.rotulo;
  APP.desfazer = desfazer;
  APP.refazer = refazer;
  if (!concluirEdicao(foto.estado)) {
    pintarDesfazer();
    return;
  }
  registrarPasso({ ...foto, rotulo });
  // The music has followed the film since the last redraw.
  VISTAS.redesenhar();
  depoisDeEditar();
}

function apertar(e: PointerEvent, antesDoGesto: () => void): void {
  apertado = true;
  encerrarGesto();
  if (!alvoEm(e, VIGIADO) || alvoEm(e, NAO_VIGIADO)) return;
  // A name or a number being typed is stored when it loses the focus. That must come before the gesture, as a
  // step of its own: stored later, it would be written over what the drag has done.
  const foco = document.activeElement;
  const digitando = foco instanceof HTMLElement && (foco.isContentEditable || digitandoNumero());
  if (digitando && foco !== e.target) foco.blur();
  antesDoGesto();
  gesto = { foto: fotografar(ROTULO_DO_GESTO), desfazer: APP.desfazer, refazer: APP.refazer };
}

function soltar(): void {
  apertado = false;
  const solto = gesto;
  // After the release's own handlers, and the click that follows it.
  if (solto) setTimeout(() => gesto === solto && encerrarGesto());
}
