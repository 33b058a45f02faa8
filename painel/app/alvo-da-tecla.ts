// Whether a key belongs to the element that it was pressed in, and not to the editor.

import { alvoEm } from '../kit/el.ts';

const TIPOS_DE_TEXTO = ['text', 'search', 'number', 'email', 'url', 'tel', 'password'];

/** A select or a slider counts too: a letter picks an option, an arrow moves a value. */
const DIGITAVEL =
  'input, textarea, select, [role=slider], [role=spinbutton], [role=combobox], [role=listbox], [role=textbox]';
const ACIONAVEL = 'button, a[href], summary, [role=button], [role=tab]';

/** On the element that has the focus by the keyboard. The styles read it too. */
const PELO_TECLADO = 'data-pelo-teclado';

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
}

export type FocoGuardado = { alvo: HTMLElement; peloTeclado: boolean };

/** Where the focus is now, for `devolverFoco`; null when no control has it. */
export function guardarFoco(): FocoGuardado | null {
  const alvo = document.activeElement;
  if (!(alvo instanceof HTMLElement) || alvo === document.body) return null;
  return { alvo, peloTeclado: alvo.hasAttribute(PELO_TECLADO) };
}

/** A button that had been clicked still counts as clicked, so that Space plays and doesn't press it again. */
export function devolverFoco({ alvo, peloTeclado }: FocoGuardado): void {
  alvo.focus({ preventScroll: true });
  if (!peloTeclado) alvo.removeAttribute(PELO_TECLADO);
}

export function emCampoDeTexto(e: Event): boolean {
  return ehCampoDeTexto(e.target);
}

/** It has an undo and a clipboard of its own. */
export function ehCampoDeTexto(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) return TIPOS_DE_TEXTO.includes(target.type);
  return target instanceof HTMLTextAreaElement || emTextoEditavel({ target });
}

export function digitando(e: Event): boolean {
  return alvoEm(e, DIGITAVEL) !== null || emTextoEditavel(e);
}

export function emControleFocadoPeloTeclado(e: Event): boolean {
  return e.target instanceof Element && e.target.hasAttribute(PELO_TECLADO) && e.target.matches(ACIONAVEL);
}

export function emTextoEditavel({ target }: Pick<Event, 'target'>): boolean {
  return target instanceof HTMLElement && target.isContentEditable;
}
