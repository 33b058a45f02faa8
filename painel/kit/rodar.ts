// The wheel over a control turns it, unless it is scrolling what the control lies in.

/** Where the pointer was when the wheel last scrolled something. */
let rolou = { x: Number.NaN, y: Number.NaN };

function notar({ clientX: x, clientY: y }: WheelEvent): void {
  rolou = { x, y };
}

/**
 * A control that is scrolled to under a resting pointer isn't meant: the pointer has to move onto it first. A wheel that can't be
 * cancelled has scrolled already, and what came under the pointer is told of it.
 */
export function aoRodar(controle: HTMLElement, girar: (e: WheelEvent) => void): void {
  // Of all calls, the window keeps one.
  window.addEventListener('wheel', notar, { passive: true });
  controle.addEventListener('wheel', (e) => {
    if (!e.cancelable || (e.clientX === rolou.x && e.clientY === rolou.y)) return;
    e.preventDefault();
    e.stopPropagation();
    girar(e);
  });
}
