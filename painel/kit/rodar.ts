// What the wheel does beside scrolling. A mouse sends one event for each notch, and a trackpad some sixty small ones a second:
// what counts is the way that the wheel goes.

import { limitar } from '../../comum/numeros.ts';

/** Pixels of one notch of a mouse's wheel, and of one of the lines in which some browsers count it. */
const DENTE = 100;
const LINHA = DENTE / 3;

/** Where the control lies that was pressed last, until the pointer leaves it. A paint may build it anew meanwhile. */
let apertado: DOMRect | undefined;

/**
 * Whoever scrolls a panel comes past its controls. The wheel turns one only once it has been pressed, until the pointer leaves it.
 * `dentes` are the notches, upward positive.
 */
export function aoRodar(controle: HTMLElement, girar: (dentes: number, e: WheelEvent) => void): void {
  // Of all calls, the window keeps one.
  window.addEventListener('pointermove', largarAoSair, { passive: true });
  controle.addEventListener('pointerdown', () => {
    apertado = controle.getBoundingClientRect();
  });
  controle.addEventListener('wheel', (e) => {
    if (!e.cancelable || !estaNoApertado(e)) return;
    e.preventDefault();
    e.stopPropagation();
    // With Shift most systems turn the wheel sideways.
    const caminho = pixels(e, e.deltaY || (e.shiftKey ? e.deltaX : 0));
    if (caminho) girar(-caminho / DENTE, e);
  });
}

/** By how much a turn or a pinch enlarges: a pinch as far as the fingers go, and no event by more than a notch. */
export function ampliacao(e: WheelEvent, crescer: number, encolher = 1 / crescer): number {
  return limitar(Math.exp(-pixels(e, e.deltaY) / DENTE), encolher, crescer);
}

function largarAoSair(e: PointerEvent): void {
  // A drag may leave the control, and still holds it.
  if (!e.buttons && !estaNoApertado(e)) apertado = undefined;
}

function estaNoApertado({ clientX, clientY }: MouseEvent): boolean {
  if (!apertado) return false;
  const { left, right, top, bottom } = apertado;
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

function pixels({ deltaMode }: WheelEvent, delta: number): number {
  return deltaMode === WheelEvent.DOM_DELTA_LINE ? delta * LINHA : delta;
}
