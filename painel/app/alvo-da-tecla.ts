// Whether a key belongs to the element that it was pressed in, and not to the editor.

import { alvoEm } from '../kit/el.ts';

const TIPOS_DE_TEXTO = ['text', 'search', 'number', 'email', 'url', 'tel', 'password'];

/** A select or a slider counts too: a letter picks an option, an arrow moves a value. */
const DIGITAVEL =
  'input, textarea, select, [role=slider], [role=spinbutton], [role=combobox], [role=listbox], [role=textbox]';
const ACIONAVEL = 'button, a[href], summary, [role=button], [role=tab]';

let focadoPeloTeclado: EventTarget | null = null;

/** Noted when the focus arrives: at the first key the browser shows it also on a button that was clicked. */
export function vigiarFoco(): void {
  const primeiro = { capture: true };
  const anotar = ({ target }: FocusEvent): void => {
    focadoPeloTeclado = target instanceof Element && target.matches(':focus-visible') ? target : null;
  };
  const esquecer = (): void => {
    focadoPeloTeclado = null;
  };
  window.addEventListener('focusin', anotar, primeiro);
  window.addEventListener('pointerdown', esquecer, primeiro);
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
  return e.target === focadoPeloTeclado && alvoEm(e, ACIONAVEL) === e.target;
}

export function emTextoEditavel({ target }: Pick<Event, 'target'>): boolean {
  return target instanceof HTMLElement && target.isContentEditable;
}
