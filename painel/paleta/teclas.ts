// The palette's keys. They are taken in the capture phase, so that ⌘K works in any field and no shortcut of the
// editor acts behind the open palette.

import {
  abrirPaleta,
  executarDaPaleta,
  fecharPaleta,
  janela,
  marcarAtivoNaPaleta,
  PALETA,
} from './janela.ts';

const NA_JANELA = new Map<string, () => unknown>([
  ['Escape', fecharPaleta],
  ['Tab', trocarFoco],
]);

const NO_CAMPO = new Map<string, (e: KeyboardEvent) => unknown>([
  ['ArrowDown', () => andar(1)],
  ['ArrowUp', () => andar(-1)],
  // The Enter that opened the palette from its button may still be held.
  ['Enter', (e) => e.repeat || executarDaPaleta(PALETA.ativo)],
]);

/** Before the page's other key listeners: the drawer and the range tool take Escape in the capture phase too. */
export function ligarTeclasDaPaleta(): void {
  window.addEventListener('keydown', atender, { capture: true });
}

function atender(e: KeyboardEvent): void {
  if (ehAtalhoDaPaleta(e)) {
    consumir(e);
    if (!e.repeat && !fecharPaleta()) abrirPaleta();
  } else if (PALETA.aberta) atenderAberta(e);
}

function ehAtalhoDaPaleta(e: KeyboardEvent): boolean {
  // A field's autofill sends a key event without a key.
  return (e.metaKey || e.ctrlKey) && !e.altKey && !e.shiftKey && e.key?.toLowerCase() === 'k';
}

function atenderAberta(e: KeyboardEvent): void {
  const { campo, fechar } = janela();
  const acao = NA_JANELA.get(e.key) ?? (e.target === campo ? NO_CAMPO.get(e.key) : undefined);
  // An input method uses Enter, Escape and the arrows to choose among its own candidates.
  if (e.isComposing) e.stopImmediatePropagation();
  else if (acao) {
    consumir(e);
    acao(e);
  } else if (e.target !== campo) {
    // Only a key typed in the field goes on to the editor, which still saves on ⌘S there.
    e.stopImmediatePropagation();
    // A dialog that opened by itself under the palette has taken the focus: Enter would press its button unseen.
    if (e.target !== fechar) campo.focus();
  }
}

function consumir(e: KeyboardEvent): void {
  e.preventDefault();
  e.stopImmediatePropagation();
}

function trocarFoco(): void {
  const { campo, fechar } = janela();
  (document.activeElement === campo ? fechar : campo).focus();
}

function andar(passo: 1 | -1): void {
  const { length } = PALETA.itens;
  if (length > 0) marcarAtivoNaPaleta((PALETA.ativo + passo + length) % length);
}
