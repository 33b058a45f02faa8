// What the sheets are made of: the list of choices, the large buttons, and the foot that stays in view.

import { T } from '../../i18n.ts';
import { ic } from '../../icones.ts';
import { el, type Filho } from '../../kit/el.ts';
import { botao } from '../../kit/formulario.ts';

/** Texts are Portuguese and translated here. */
export type Opcao = { id: string; nome: string; dica?: string };

/** A present value that no option has marks none. */
export function opcoes(
  titulo: string,
  lista: readonly Opcao[],
  atual: string | null,
  escolher: (id: string) => void,
): HTMLElement {
  return el(
    'div',
    { class: 'opcoes', role: 'radiogroup', 'aria-label': T(titulo) },
    ...lista.map(({ id, nome, dica }) =>
      el(
        'button',
        {
          type: 'button',
          role: 'radio',
          class: id === atual ? 'sel' : null,
          'aria-checked': id === atual,
          'data-id': id,
          onclick: () => escolher(id),
        },
        el('b', {}, T(nome)),
        dica && el('span', {}, T(dica)),
      ),
    ),
  );
}

/** The one action that a sheet is there for. */
export function principal(rotulo: string, acao: () => unknown): HTMLElement {
  const criado = botao(rotulo, acao, { acento: true });
  criado.classList.add('grande', 'cheio');
  return criado;
}

/** For what the app does by itself. */
export function automatico(rotulo: string, acao: () => unknown): HTMLElement {
  return el(
    'button',
    { type: 'button', class: 'botao auto cheio', onclick: acao },
    ic('diretor', 20),
    rotulo,
  );
}

export function pe(...filhos: Filho[]): HTMLElement {
  return el('footer', { class: 'im-folha-pe' }, ...filhos);
}
