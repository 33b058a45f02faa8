// The line at the top of the stage that tells what a run is doing.

import { el } from '../kit/el.ts';

let linha: HTMLElement | undefined;

export function criarStatus(): HTMLElement {
  linha = el('div', { id: 'im-status', role: 'status', translate: 'no', hidden: true });
  return linha;
}

/** A translated text; an empty one hides the line. */
export function status(texto: string): void {
  if (!linha) return;
  linha.textContent = texto;
  linha.hidden = !texto;
}
