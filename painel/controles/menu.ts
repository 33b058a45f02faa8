// How every menu opens and closes: one at a time, inside the window, gone at a press outside, and with the
// focus back on what opened it.

import { T } from '../i18n.ts';
import { ic, type NomeDeIcone } from '../icones.ts';
import { el } from '../kit/el.ts';
import { devolverFoco, type FocoGuardado, guardarFoco } from '../kit/foco.ts';
import { cantoDoMenu, type Ponto } from '../kit/medidas.ts';
import { marcarAberto, tecladoDeMenu } from './teclado-de-menu.ts';

export type Escolha = {
  id: string;
  /** Portuguese, as is the shortcut; translated when shown. */
  rot: string;
  /** Follows the label with "…": the item opens a dialog. */
  reticencias?: boolean;
  ic?: NomeDeIcone;
  /** Stands in the icon's place. */
  figura?: Element;
  atalho?: string;
  /** Without one the item is shown, but can't be chosen. */
  acao?: (() => unknown) | undefined;
  /** Makes it a tick item. */
  ativo?: boolean;
  desligado?: boolean;
};

export type ItemDeMenu = Escolha | { sep: true } | { titulo: string };

export type OpcoesDeMenu = {
  /** A press on it is not outside the menu. Without one, the focus returns to where it was. */
  dono?: HTMLElement;
  rotulo?: string;
  focarPrimeiro?: boolean;
};

/** The click on an opener, or the opener itself. */
export type Abridor = Event | { dono: HTMLElement };

type MenuDeBotao = {
  id: string;
  rotulo: string;
  dono: HTMLElement;
  itens: readonly ItemDeMenu[];
  canto: (dono: DOMRect, menu: DOMRect) => Ponto;
};

type MenuAberto = {
  menu: HTMLElement;
  dono: FocoGuardado | null;
  retirar: () => void;
  escuta: AbortController;
};

const ICONE_PX = 17;

let aberto: MenuAberto | null = null;

/** With its top left corner at a point of the window. */
export function abrirMenuCtx(
  x: number,
  y: number,
  itens: readonly ItemDeMenu[],
  opcoes: OpcoesDeMenu = {},
): void {
  posicionarMenu(abrirMenu('menu-ctx', itens, opcoes), { x, y });
}

/** Opens a button's menu, or closes it when it is open. */
export function alternarMenu({ id, rotulo, dono, itens, canto }: MenuDeBotao): void {
  if (aberto?.menu.id === id && aberto.dono?.alvo === dono) {
    fecharMenu();
    return;
  }
  const menu = abrirMenu(id, itens, { dono, rotulo });
  posicionarMenu(menu, canto(dono.getBoundingClientRect(), menu.getBoundingClientRect()));
}

/** False when none was open. */
export function fecharMenu(): boolean {
  if (!aberto) return false;
  const { dono, retirar, escuta } = aberto;
  aberto = null;
  escuta.abort();
  retirar();
  marcarAberto(dono?.alvo, false);
  if (dono) devolverFoco(dono);
  return true;
}

/** Makes an element that has just been shown the open menu; `retirar` takes it off the screen again. */
export function adotarMenu(menu: HTMLElement, dono: HTMLElement | undefined, retirar: () => void): void {
  fecharMenu();
  const escuta = new AbortController();
  aberto = { menu, dono: guardarFoco(dono), retirar, escuta };
  const fecharSeFora = (e: PointerEvent): void => {
    if (!e.composedPath().some((alvo) => alvo === menu || alvo === dono)) fecharMenu();
  };
  // On the next turn, so that the press that opens can't close; captured, since the stage swallows presses.
  setTimeout(() =>
    window.addEventListener('pointerdown', fecharSeFora, { capture: true, signal: escuta.signal }),
  );
}

export function posicionarMenu(menu: HTMLElement, canto: Ponto): void {
  const { width, height } = menu.getBoundingClientRect();
  const janela = { largura: window.innerWidth, altura: window.innerHeight };
  const { x, y } = cantoDoMenu(canto, { largura: width, altura: height }, janela);
  menu.style.left = `${x}px`;
  menu.style.top = `${y}px`;
}

export function donoDe(abridor: Abridor | undefined): HTMLElement | null {
  const dono = abridor instanceof Event ? abridor.currentTarget : abridor?.dono;
  return dono instanceof HTMLElement ? dono : null;
}

function abrirMenu(id: string, itens: readonly ItemDeMenu[], opcoes: OpcoesDeMenu): HTMLElement {
  const menu = el('div', { id, class: 'menu', 'aria-label': opcoes.rotulo }, ...itens.map(linhaDe));
  adotarMenu(menu, opcoes.dono, () => menu.remove());
  document.body.append(menu);
  tecladoDeMenu(menu, fecharMenu, { dono: aberto?.dono?.alvo, focarPrimeiro: opcoes.focarPrimeiro });
  return menu;
}

function linhaDe(item: ItemDeMenu): HTMLElement {
  if ('sep' in item) return el('hr');
  if ('titulo' in item) return el('h4', { title: item.titulo }, item.titulo);
  const { id, rot, atalho, acao, ativo, desligado } = item;
  const escolher = (): void => {
    fecharMenu();
    acao?.();
  };
  return el(
    'button',
    {
      type: 'button',
      'data-id': id,
      class: ativo ? 'on' : null,
      role: ativo === undefined ? 'menuitem' : 'menuitemcheckbox',
      'aria-checked': ativo,
      disabled: desligado || !acao,
      onclick: escolher,
    },
    item.figura ?? (item.ic ? ic(item.ic, ICONE_PX) : el('i')),
    el('span', {}, T(rot), item.reticencias && '…'),
    el('kbd', { 'aria-hidden': ativo || null }, ativo ? '✓' : atalho && T(atalho)),
  );
}
