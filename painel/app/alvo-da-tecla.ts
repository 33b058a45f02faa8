// Whether a key belongs to the element that it was pressed in, and not to the editor.

import { alvoEm } from '../kit/el.ts';
import { focadoPeloTeclado } from '../kit/foco.ts';

const TIPOS_DE_TEXTO = ['text', 'search', 'number', 'email', 'url', 'tel', 'password'];

/**
 * A select, a slider or a player counts too: a letter picks an option, an arrow moves a value, Space plays. A select that has
 * just given the focus back doesn't.
 */
const DIGITAVEL =
  'input, textarea, select:focus, :is(video, audio)[controls], [role=slider], [role=spinbutton], [role=combobox], [role=listbox], [role=textbox]';
const ACIONAVEL = 'button, a[href], summary, [role=button], [role=tab]';

export function emCampoDeTexto(e: Event): boolean {
  return ehCampoDeTexto(e.target);
}

/** Whether the element takes text, and so has an undo and a clipboard of its own. */
export function ehCampoDeTexto(target: EventTarget | null): boolean {
  if (target instanceof HTMLInputElement) return TIPOS_DE_TEXTO.includes(target.type);
  return target instanceof HTMLTextAreaElement || emTextoEditavel({ target });
}

/** The fields in which somebody has typed. */
const digitados = new WeakSet<EventTarget>();

/** Once, at start-up. */
export function vigiarDigitacao(): void {
  window.addEventListener('input', ({ target }) => target && digitados.add(target), { capture: true });
}

/** In a field that was only entered there is nothing to undo, and the key is meant for the film. */
export function emCampoDigitado(e: Event): boolean {
  return emCampoDeTexto(e) && digitados.has(e.target!);
}

/**
 * Whether the person is in a text field. A result that comes late must leave them there: without the field, the next
 * letters would be shortcuts.
 */
export function escrevendo(): boolean {
  return ehCampoDeTexto(document.activeElement);
}

export function digitando(e: Event): boolean {
  return alvoEm(e, DIGITAVEL) !== null || emTextoEditavel(e);
}

export function emControleFocadoPeloTeclado(e: Event): boolean {
  return e.target instanceof Element && focadoPeloTeclado(e.target) && e.target.matches(ACIONAVEL);
}

export function emTextoEditavel({ target }: Pick<Event, 'target'>): boolean {
  return target instanceof HTMLElement && target.isContentEditable;
}
