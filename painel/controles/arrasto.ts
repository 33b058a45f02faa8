// Turns a vertical drag into changes of a value. The pointer is locked meanwhile, so that the mouse never
// runs out of screen.

import { arrastar } from '../kit/arrastar.ts';

/** What is left of a drag's way while Shift is held. */
export const AJUSTE_FINO = 0.15;

/** Deltas are pixels, upward positive. A press on a field inside `alvo` is left to that field. */
export function arrastarNaVertical(
  alvo: HTMLElement,
  aoMover: (delta: number, fino: boolean, acumulado: number) => void,
  aoSoltar?: () => void,
): void {
  alvo.addEventListener('pointerdown', (aperto) => {
    if (aperto.button !== 0 || aperto.target instanceof HTMLInputElement) return;
    aperto.preventDefault();
    let anterior = aperto;
    let acumulado = 0;
    let trava: Promise<void> | undefined;
    arrastar(alvo, aperto, {
      aoMover(e) {
        const travado = document.pointerLockElement === alvo;
        const delta = travado ? -e.movementY : anterior.clientY - e.clientY;
        // A pen that only presses harder sends moves too.
        if (!delta && e.clientX === anterior.clientX) return;
        trava ??= travar(alvo);
        anterior = e;
        acumulado += delta;
        aoMover(delta, e.shiftKey, acumulado);
      },
      aoTerminar() {
        // The lock may be granted only after a short drag has ended.
        void trava?.then(() => document.pointerLockElement === alvo && document.exitPointerLock());
        aoSoltar?.();
      },
    });
  });
}

async function travar(alvo: HTMLElement): Promise<void> {
  try {
    await alvo.requestPointerLock();
  } catch {
    // The drag goes on with plain positions, as far as the screen reaches.
  }
}
