// Rebuilds a region while someone may be working in it: the focus, the caret and the scroll stay. A region
// whose elements outlive a paint is arranged with `dispor` instead.

import { devolverFoco, focadoPeloTeclado } from './foco.ts';

/** Lets go of what is being typed, and answers how to go on in the control that takes the place of this one. */
type Mudanca = () => (novo: HTMLElement) => void;

/** By the field that is typed in: the control that a paint replaces, and how the typing moves to the next one. */
const mudancas = new WeakMap<Element, { controle: HTMLElement; deixar: Mudanca }>();
/** By region: the paint that waits until nothing in it is held. */
const adiadas = new WeakMap<HTMLElement, () => void>();

/** For an entry that `controle` only opens to be typed in: no paint brings it back by itself. */
export function aoRepintar(entrada: HTMLElement, controle: HTMLElement, deixar: Mudanca): void {
  mudancas.set(entrada, { controle, deixar });
}

/** For a field whose text is stored only once the person sends it: what is being typed outlives a paint. */
export function manterDigitado(campo: HTMLInputElement): HTMLInputElement {
  aoRepintar(campo, campo, () => (novo) => {
    if (novo instanceof HTMLInputElement && campo.value !== campo.defaultValue) novo.value = campo.value;
  });
  return campo;
}

/**
 * Paints the region now or, while something in it is held, at the release: a button that is replaced under the
 * pointer loses its click, a bar its drag, and an open list closes. Of several paints only the last one waits.
 */
export function quandoSolta(regiao: HTMLElement, pintar: () => void): void {
  adiadas.delete(regiao);
  if (!segurada(regiao)) {
    pintar();
    return;
  }
  adiadas.set(regiao, pintar);
  requestAnimationFrame(() => {
    if (adiadas.get(regiao) === pintar) quandoSolta(regiao, pintar);
  });
}

/** The focus goes to the control with the id of the one that had it; without an id, to one of its kind in its place. */
export function repintar(regiao: HTMLElement, ...filhos: Node[]): void {
  quandoSolta(regiao, () => trocar(regiao, filhos));
}

function segurada(regiao: HTMLElement): boolean {
  // In ":is", a browser that doesn't know ":open" ignores it.
  const lista = 'select:is(:open)';
  return regiao.matches(`:active, ${lista}`) || regiao.querySelector(lista) !== null;
}

function trocar(regiao: HTMLElement, filhos: readonly Node[]): void {
  const focado = document.activeElement;
  const mudanca = focado && regiao.contains(focado) ? mudancas.get(focado) : undefined;
  const continuar = mudanca?.deixar();
  const antigo = mudanca?.controle ?? focado;
  const caminho = antigo && regiao.contains(antigo) ? caminhoAte(antigo, regiao) : null;
  const peloTeclado = focado !== null && focadoPeloTeclado(focado);
  const { scrollTop } = regiao;
  regiao.replaceChildren(...filhos);
  regiao.scrollTop = scrollTop;

  if (!antigo || !caminho) return;
  const novo = antigo.id
    ? document.getElementById(antigo.id)
    : caminho.reduce<Element | undefined>((pai, lugar) => pai?.children[lugar], regiao);
  if (!(novo instanceof HTMLElement) || novo.localName !== antigo.localName) return;
  devolverFoco({ alvo: novo, peloTeclado });
  continuar?.(novo);
  if (temCursor(antigo) && temCursor(novo))
    novo.setSelectionRange(antigo.selectionStart, antigo.selectionEnd, antigo.selectionDirection ?? 'none');
}

function caminhoAte(alvo: Element, raiz: Element): number[] {
  const pai = alvo.parentElement;
  return alvo === raiz || !pai ? [] : [...caminhoAte(pai, raiz), [...pai.children].indexOf(alvo)];
}

function temCursor(campo: Element): campo is HTMLInputElement | HTMLTextAreaElement {
  const ehCampo = campo instanceof HTMLInputElement || campo instanceof HTMLTextAreaElement;
  return ehCampo && campo.selectionStart !== null;
}
