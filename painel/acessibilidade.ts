// The page shows state by classes, which a screen reader can't see. This module watches the page and mirrors
// them into roles and states, names the fields that have no name, and lets the keyboard reach every card.

import { emControleFocadoPeloTeclado } from './app/alvo-da-tecla.ts';

const LIGADO = '.on, .sel, .ativo';
const BOTAO = 'button, [role=button], .receita, .item';
const FILA_DE_ABAS = '.abas, .modos, .seg-midia, .abas-cfg, .formatos, .rec-seg, .seg';
const CARTAO = '#lista-esq .item, .cartao';
const CAMPO = 'input:not([type=hidden]), select, textarea';
const ESPELHAVEL = `${BOTAO}, :is(${FILA_DE_ABAS}) > *`;
/** Areas whose own code sets the states of their controls. */
const INTOCADO = '.gal-cartao, #im-folha, #paleta';

type Campo = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** The buttons whose pressed state, and the fields whose name, this module has set and so keeps up to date. */
const espelhados = new WeakSet<Element>();
const nomeadosPelaDica = new WeakSet<Element>();
let rotulosNumerados = 0;

export const QACESS = { varrer };

export function vigiarAcessibilidade(): void {
  varrer(document.body);
  new MutationObserver((mudancas) => mudancas.forEach(acompanhar)).observe(document.body, {
    subtree: true,
    childList: true,
    attributeFilter: ['class', 'placeholder', 'title'],
  });
  document.addEventListener('keydown', acionarCartao, { capture: true });
}

/** Applies every rule to the element and to all inside it. */
function varrer(raiz: Element): void {
  for (const alvo of [raiz, ...raiz.querySelectorAll(`${CAMPO}, ${CARTAO}, ${ESPELHAVEL}`)]) {
    nomear(alvo);
    tornarAlcancavel(alvo);
    espelhar(alvo);
  }
}

function acompanhar({ target, attributeName, addedNodes }: MutationRecord): void {
  for (const novo of addedNodes) if (novo instanceof Element && novo.isConnected) varrer(novo);
  if (!attributeName || !(target instanceof Element)) return;
  if (attributeName === 'class') espelhar(target);
  else nomear(target);
}

function espelhar(alvo: Element): void {
  if (!alvo.matches(ESPELHAVEL) || alvo.closest(INTOCADO)) return;
  const ligado = alvo.matches(LIGADO);
  const fila = alvo.parentElement;
  if (fila?.matches(FILA_DE_ABAS)) {
    fila.role ??= 'tablist';
    alvo.role ??= 'tab';
  }
  if (alvo.role === 'tab') alvo.ariaSelected = String(ligado);
  else if (espelhados.has(alvo) || (ligado && aceitaEstado(alvo))) {
    alvo.ariaPressed = String(ligado);
    espelhados.add(alvo);
  }
}

/** Only a button can be pressed, and one that the page has given a state keeps it. */
function aceitaEstado({ role, ariaChecked, ariaPressed }: Element): boolean {
  return (role ?? 'button') === 'button' && ariaChecked === null && ariaPressed === null;
}

function nomear(campo: Element): void {
  if (!ehCampo(campo)) return;
  if (!nomeadosPelaDica.has(campo)) {
    if (campo.ariaLabel || campo.hasAttribute('aria-labelledby')) return;
    if (campo.closest('label') || campo.labels?.length || nomearPelaLinha(campo)) return;
  }
  const dica = campo.getAttribute('placeholder') || campo.title;
  if (!dica) return;
  campo.ariaLabel = dica;
  nomeadosPelaDica.add(campo);
}

function ehCampo(alvo: Element): alvo is Campo {
  return alvo.matches(CAMPO);
}

/** By reference, so that the name follows the label into another language. False when the row has none. */
function nomearPelaLinha(campo: Campo): boolean {
  const rotulos = campo.closest('.campo')?.querySelectorAll('.rot') ?? [];
  const rotulo = [...rotulos].find((um) => um.textContent.trim() && !um.contains(campo));
  if (!rotulo) return false;
  rotulo.id ||= `rot-auto-${++rotulosNumerados}`;
  campo.setAttribute('aria-labelledby', rotulo.id);
  return true;
}

function tornarAlcancavel(cartao: Element): void {
  if (cartao instanceof HTMLButtonElement || !cartao.matches(CARTAO)) return;
  if (!cartao.hasAttribute('tabindex')) cartao.setAttribute('tabindex', '0');
  cartao.role ??= 'button';
}

function acionarCartao(e: KeyboardEvent): void {
  const cartao = e.target;
  if (e.defaultPrevented || (e.key !== 'Enter' && e.key !== ' ')) return;
  if (!(cartao instanceof HTMLElement) || !cartao.matches(CARTAO)) return;
  // A click on a file of the library puts it on the timeline. The Space that follows means "play it".
  if (cartao.matches('.item') && !emControleFocadoPeloTeclado(e)) return;
  e.stopPropagation();
  // The browser clicks a real button by itself.
  if (cartao instanceof HTMLButtonElement) return;
  e.preventDefault();
  if (!e.repeat) cartao.click();
}
