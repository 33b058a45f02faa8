// Opens a dialog that is only read.

import { abrirDialogo } from '../app/dialogo.ts';
import { el, type Filho } from '../kit/el.ts';

/** The text takes the focus by Tab: with no control in it, the keyboard couldn't scroll it otherwise. */
export function abrirLeitura(titulo: string, classe: string, ...partes: Filho[]): HTMLElement {
  const texto = el('div', { class: classe, role: 'document', tabindex: 0, 'aria-label': titulo }, ...partes);
  return abrirDialogo(titulo, texto);
}
