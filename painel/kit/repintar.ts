// Rebuilds part of the page without the person noticing: focus, caret and scroll stay where they were.

import type { Filho } from './el.ts';

/** What tells an element from its siblings, whatever their order. */
const IDENTIDADES = ['id', 'data-id', 'data-trilha', 'data-caminho'];

export function repintar(caixa: HTMLElement, filhos: readonly Filho[]): void {
  const foco = document.activeElement;
  const trilha = foco && foco !== caixa && caixa.contains(foco) ? trilhaAte(foco, caixa) : null;
  const marcado = ehCampo(foco) ? ([foco.selectionStart, foco.selectionEnd] as const) : null;
  const { scrollTop, scrollLeft } = caixa;

  caixa.replaceChildren(
    ...filhos.flatMap((filho) => (filho instanceof Node ? filho : filho ? `${filho}` : [])),
  );

  caixa.scrollTo(scrollLeft, scrollTop);
  const novo = trilha && caixa.querySelector(trilha);
  if (!(novo instanceof HTMLElement)) return;
  novo.focus({ preventScroll: true });
  // Inputs of numbers and colours have no caret, and throw when given one.
  if (marcado && ehCampo(novo) && novo.selectionStart !== null) novo.setSelectionRange(...marcado);
}

/** A selector that finds the element's successor in the rebuilt box. */
function trilhaAte(alvo: Element, caixa: Element): string {
  const pai = alvo.parentElement;
  if (alvo === caixa || !pai) return ':scope';
  const nome = IDENTIDADES.find((identidade) => alvo.hasAttribute(identidade));
  const passo = nome
    ? `[${nome}="${CSS.escape(alvo.getAttribute(nome) ?? '')}"]`
    : `:nth-child(${[...pai.children].indexOf(alvo) + 1})`;
  return `${trilhaAte(pai, caixa)} > ${passo}`;
}

function ehCampo(alvo: unknown): alvo is HTMLInputElement | HTMLTextAreaElement {
  return alvo instanceof HTMLInputElement || alvo instanceof HTMLTextAreaElement;
}
