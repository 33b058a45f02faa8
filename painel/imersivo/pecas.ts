// The bar over the timeline: the pieces of the open family, or a hint while none is open.

import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { ic } from '../icones.ts';
import { classes, el } from '../kit/el.ts';
import { repintar } from '../kit/repintar.ts';
import { vagaDoTexto } from './escrever.ts';
import { IM } from './estado.ts';
import { type Botao, type Comandos, FAMILIAS } from './familias.ts';

/**
 * Builds the bar anew from IM.familia, so it has to be called again after the family changes. The
 * same mesa goes to each button, whose action receives it only when clicked.
 */
export function pintarPecas(mesa: Comandos): void {
  const barra = elemento('im-pecas');
  // Returns before FAMILIAS is read, since without an open family there is no key to look up.
  if (!IM.familia) {
    repintar(barra, dica());
    return;
  }
  const { nome, pecas } = FAMILIAS[IM.familia];
  repintar(barra, el('h2', {}, T(nome)), ...pecas.map((peca) => botaoDe(peca, 18, mesa)), vagaDoTexto());
}

/** Also for the entries of "Mais". */
export function botaoDe({ id, ic: icone, nome, auto, acao }: Botao, px: number, mesa: Comandos): HTMLElement {
  return el(
    'button',
    { type: 'button', class: classes('botao', auto && 'auto'), 'data-id': id, onclick: () => acao(mesa) },
    ic(icone, px),
    T(nome),
  );
}

/**
 * The key's label goes through T like the words around it, so a translation can show another one.
 */
function dica(): HTMLElement {
  return el(
    'p',
    { class: 'dica' },
    `${T('Escolha o que fazer na lateral do vídeo')} · ${T('role sobre o vídeo para trocar o filtro')} · `,
    el('kbd', { class: 'tecla' }, T('⌘Z')),
    ` ${T('desfaz')}`,
  );
}
