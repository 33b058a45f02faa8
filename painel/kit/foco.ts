// Whether a control got the focus from the keyboard or from a click, also across a window that borrows the focus.

/** On the element that has the focus by the keyboard. The styles read it too. */
const PELO_TECLADO = 'data-pelo-teclado';

/** What takes keys, and is set with the mouse in one go. A text field isn't. */
const DE_UM_GESTO = 'input:is([type=range], [type=checkbox], [type=radio]), [role=slider]';
/** A list or a colour closes with a choice, and a click on a label sets its checkbox. */
const DE_ESCOLHA = `select, input[type=color], ${DE_UM_GESTO}`;

/** Noted when the focus arrives: at the first key the browser shows it also on a button that was clicked. */
export function vigiarFoco(): void {
  const primeiro = { capture: true };
  const esquecer = (): void => document.querySelector(`[${PELO_TECLADO}]`)?.removeAttribute(PELO_TECLADO);
  const anotar = ({ target }: FocusEvent): void => {
    esquecer();
    if (!(target instanceof Element)) return;
    // The browser shows the focus of a list also while it is being pressed.
    target.toggleAttribute(PELO_TECLADO, target.matches(':focus-visible:not(:active)'));
  };
  window.addEventListener('focusin', anotar, primeiro);
  window.addEventListener('pointerdown', esquecer, primeiro);
  window.addEventListener('pointerdown', ({ target }) => {
    if (!(target instanceof Element) || !target.closest(DE_UM_GESTO)) return;
    // The browser sets a control's value after it has told of the release.
    window.addEventListener('pointerup', () => void setTimeout(devolverTeclas), { once: true });
  });
  window.addEventListener('change', ({ target }) => {
    if (target instanceof Element && target.matches(DE_ESCOLHA)) devolverTeclas();
  });
  // A list may have been closed without a change. In ":is", a browser that doesn't know ":open" ignores it.
  const aoTeclar = ({ target }: KeyboardEvent): void => {
    if (target instanceof Element && target.matches('select:not(:is(:open))')) devolverTeclas();
  };
  window.addEventListener('keydown', aoTeclar, primeiro);
}

/**
 * Whoever has set a control with the mouse looks at the film again: End goes to its end, and not to that of a fader. A paint may
 * have put another one in its place. In a dialog the focus stays, so that Tab goes on from there: no key passes it to the film.
 */
function devolverTeclas(): void {
  const focado = document.activeElement;
  if (!(focado instanceof HTMLElement) || !focado.matches(DE_ESCOLHA) || focadoPeloTeclado(focado)) return;
  if (!focado.closest('[aria-modal=true]')) focado.blur();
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
