// The keyboard of every menu: arrows that wrap, Home and End, a letter to jump, Enter or Space to
// choose, Escape or Tab to leave.

import { alvoEm } from '../kit/el.ts';

export type OpcoesDeTeclado = {
  /** What opened the menu. */
  dono?: Element | null | undefined;
  /** False for a menu that is bound while hidden, or that places the focus itself. */
  focarPrimeiro?: boolean | undefined;
};

const ITENS = 'button, [role^="menuitem"]';

export function tecladoDeMenu(menu: HTMLElement, fechar: () => void, opcoes: OpcoesDeTeclado = {}): void {
  if (!menu.hasAttribute('role')) menu.setAttribute('role', 'menu');
  for (const botao of menu.querySelectorAll('button')) {
    if (!botao.hasAttribute('role')) botao.setAttribute('role', 'menuitem');
    botao.tabIndex = -1;
  }

  menu.addEventListener('keydown', (evento) => {
    if (!atender(evento, menu, fechar)) return;
    // Space on an item must not also start playback.
    evento.preventDefault();
    evento.stopPropagation();
  });

  // One active row for pointer and keyboard: Enter chooses the one that is lit.
  menu.addEventListener('pointermove', (evento) => alvoEm(evento, ITENS)?.focus({ preventScroll: true }));

  if (opcoes.focarPrimeiro === false) return;
  marcarAberto(opcoes.dono, true);
  focarAoAbrir(menu);
}

/** Tells assistive technology, when the opener announces a popup. */
export function marcarAberto(dono: Element | null | undefined, aberto: boolean): void {
  if (dono?.hasAttribute('aria-haspopup')) dono.setAttribute('aria-expanded', String(aberto));
}

/** A frame later: the press that opens a menu moves the focus after its handlers have run. */
export function focarAoAbrir(menu: HTMLElement, item?: HTMLElement | null): void {
  requestAnimationFrame(() => {
    if (menu.isConnected && !menu.contains(document.activeElement)) focar(menu, item ?? itensDe(menu)[0]);
  });
}

/** Whether the key took effect. */
function atender(evento: KeyboardEvent, menu: HTMLElement, fechar: () => void): boolean {
  if (evento.key === 'Escape' || evento.key === 'Tab') {
    fechar();
    return true;
  }
  const itens = itensDe(menu);
  const atual = itens.findIndex((item) => item.matches(':focus'));
  if (evento.key === 'Enter' || evento.key === ' ') {
    itens[atual]?.click();
    return atual !== -1;
  }
  const destino = destinoDaTecla(evento, itens, atual);
  focar(menu, destino);
  return destino !== undefined;
}

function itensDe(menu: HTMLElement): HTMLElement[] {
  return [...menu.querySelectorAll<HTMLElement>(ITENS)].filter(
    (item) => !item.matches(':disabled, [aria-disabled="true"]'),
  );
}

function destinoDaTecla(evento: KeyboardEvent, itens: HTMLElement[], atual: number): HTMLElement | undefined {
  const seguintes = [...itens.slice(atual + 1), ...itens.slice(0, atual + 1)];
  if (evento.key === 'ArrowDown') return seguintes[0];
  if (evento.key === 'ArrowUp') return itens.at(Math.max(atual, 0) - 1);
  if (evento.key === 'Home') return itens[0];
  if (evento.key === 'End') return itens.at(-1);
  if (evento.key.length !== 1 || evento.metaKey || evento.ctrlKey || evento.altKey) return undefined;
  const letra = evento.key.toLowerCase();
  return seguintes.find((item) => item.textContent.trim().toLowerCase().startsWith(letra));
}

/** Scrolls the menu's own list just far enough, and never the page. */
function focar(menu: HTMLElement, item: HTMLElement | undefined): void {
  if (!item) return;
  item.focus({ preventScroll: true });
  const [janela, linha] = [menu.getBoundingClientRect(), item.getBoundingClientRect()];
  if (linha.top < janela.top) menu.scrollTop -= janela.top - linha.top;
  else if (linha.bottom > janela.bottom) menu.scrollTop += linha.bottom - janela.bottom;
}
