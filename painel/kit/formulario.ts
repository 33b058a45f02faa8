// The pieces that a dialog's form is made of. All take translated texts.

import { classes, el, type Filho } from './el.ts';

export function grupo(titulo: string, ...linhas: Filho[]): HTMLElement {
  return el('section', { class: 'grupo' }, el('h3', {}, titulo), ...linhas);
}

/** A label and what it stands for. A field needs an id, by which the label names it. */
export function linha(rotulo: string, conteudo: HTMLElement): HTMLElement {
  const nome = conteudo.matches('input, select, textarea')
    ? el('label', { class: 'rot', for: conteudo.id }, rotulo)
    : el('span', { class: 'rot' }, rotulo);
  return el('div', { class: 'campo' }, nome, conteudo);
}

export function dica(texto: string): HTMLElement {
  return el('p', { class: 'dica' }, texto);
}

/** What a person said or named, or the engine wrote: the browser must not translate it. */
export function literal(texto: string, tag: keyof HTMLElementTagNameMap = 'span'): HTMLElement {
  return el(tag, { translate: 'no' }, texto);
}

/** A row of buttons inside a dialog's body. */
export function acoes(...botoes: HTMLButtonElement[]): HTMLElement {
  return el('div', { class: 'dlg-botoes' }, ...botoes);
}

export function botao(
  rotulo: string,
  acao: (clique: MouseEvent) => unknown,
  { id, acento }: { id?: string; acento?: boolean } = {},
): HTMLButtonElement {
  return el(
    'button',
    { type: 'button', id, class: classes('botao', acento && 'acento'), onclick: acao },
    rotulo,
  );
}

/** A line that tells how the work is going. Screen readers read out what `dizer` writes into it. */
export function linhaDeEstado(
  classe: string,
): HTMLElement & { dizer: (texto: string, erro?: boolean) => void } {
  const estado = el('p', { class: classe, 'aria-live': 'polite' });
  const dizer = (texto: string, erro = false): void => {
    if (estado.textContent !== texto) estado.textContent = texto;
    estado.classList.toggle('erro', erro);
  };
  return Object.assign(estado, { dizer });
}

/** The key handler of a field in which Enter runs the main action. */
export function aoDarEnter(acao: () => unknown): (e: KeyboardEvent) => void {
  return (e) => {
    if (e.key !== 'Enter' || e.isComposing || e.repeat) return;
    e.preventDefault();
    void acao();
  };
}
