// Whether a control got the focus from the keyboard or from a click, also across a window that borrows the focus.

/** On the element that has the focus by the keyboard. The styles read it too. */
const PELO_TECLADO = 'data-pelo-teclado';

/** What takes keys, and is set with the mouse in one go. A text field isn't, and a list or a colour closes with a choice. */
const DE_UM_GESTO = 'input:is([type=range], [type=checkbox], [type=radio]), [role=slider]';
const DE_ESCOLHA = 'select, input[type=color]';

/** Noted when the focus arrives: at the first key the browser shows it also on a button that was clicked. */
export function vigiarFoco(): void {
  const primeiro = { capture: true };
  const esquecer = (): void => document.querySelector(`[${PELO_TECLADO}]`)?.removeAttribute(PELO_TECLADO);
  const anotar = ({ target }: FocusEvent): void => {
    esquecer();
    if (target instanceof Element) target.toggleAttribute(PELO_TECLADO, target.matches(':focus-visible'));
  };
  window.addEventListener('focusin', anotar, primeiro);
  window.addEventListener('pointerdown', esquecer, primeiro);
  window.addEventListener('pointerdown', ({ target }) => {
    const controle = target instanceof Element ? target.closest(DE_UM_GESTO) : null;
    // The browser sets a control's value after it has told of the release.
    const soltar = (): void => void setTimeout(devolverTeclas, 0, controle);
    if (controle) window.addEventListener('pointerup', soltar, { once: true });
  });
  window.addEventListener('change', ({ target }) => {
    if (target instanceof Element && target.matches(DE_ESCOLHA)) devolverTeclas(target);
  });
}

/** Whoever has set a control with the mouse looks at the film again: End goes to its end, and not to that of a fader. */
function devolverTeclas(controle: Element): void {
  if (controle instanceof HTMLElement && !focadoPeloTeclado(controle)) controle.blur();
}

export function focadoPeloTeclado(alvo: Element): boolean {
  return alvo.hasAttribute(PELO_TECLADO);
}

export type FocoGuardado = { alvo: HTMLElement; peloTeclado: boolean };

/** Where `devolverFoco` will put the focus; null when that is no control. */
export function guardarFoco(alvo: Element | null = document.activeElement): FocoGuardado | null {
  if (!(alvo instanceof HTMLElement) || alvo === document.body) return null;
  return { alvo, peloTeclado: focadoPeloTeclado(alvo) };
}

/** A button that had been clicked still counts as clicked, so that Space plays and doesn't press it again. */
export function devolverFoco({ alvo, peloTeclado }: FocoGuardado): void {
  alvo.focus({ preventScroll: true });
  if (!peloTeclado) alvo.removeAttribute(PELO_TECLADO);
}
