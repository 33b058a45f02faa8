// Translates the texts that stand in the markup. Each is kept in Portuguese with the node that shows it, and
// every pass starts from that: what the screen shows may already be another language.

import { T, traducao } from './consulta.ts';
import { ATRIBUTOS_DE_TEXTO, comTeclasDaqui } from './teclas.ts';

type Guardado = { original: string; mostrado: string };

const INTOCADOS = new Set(['SCRIPT', 'STYLE', 'TEXTAREA', 'CODE']);

const guardados = new Map<Text | Attr, Guardado>();
const recolhidos = new WeakSet<Element>();
const ganchos: (() => void)[] = [];

/** For what depends on the width of texts: it runs at the end of every pass. */
export function aoTraduzir(gancho: () => void): void {
  ganchos.push(gancho);
}

export function traduzirTela(): void {
  for (const alvo of document.querySelectorAll<HTMLElement>('[data-t]')) {
    const { t = '', tAttr } = alvo.dataset;
    if (tAttr) alvo.setAttribute(tAttr, T(t));
    else alvo.textContent = T(t);
  }
  for (const alvo of document.querySelectorAll<HTMLElement>('[data-t-title]'))
    alvo.title = T(alvo.dataset.tTitle ?? '');
  traduzirMarcacao();
  for (const gancho of ganchos) gancho();
}

export function traduzirMarcacao(raiz: HTMLElement = document.body): void {
  recolherMarcacao(raiz);
  for (const [no, texto] of guardados) if (raiz.contains(donoDe(no))) traduzir(no, texto);
}

/**
 * Keeps the texts that stand here now. Whatever code adds to these elements later it says itself, also after a
 * change of language, and most of it is a person's: the names of files and projects, captions, speech. The
 * start-up therefore calls this before anything is painted.
 */
export function recolherMarcacao(raiz: HTMLElement = document.body): void {
  for (const parte of raiz === document.body ? raiz.children : [raiz]) {
    if (recolhidos.has(parte)) continue;
    recolhidos.add(parte);
    for (const no of textosDe(parte)) {
      const original = no.nodeValue ?? '';
      if (original.trim() && !guardados.has(no)) guardados.set(no, { original, mostrado: original });
    }
  }
}

/** `translate="no"` is for what code fills with a person's words before it is seen here. */
function textosDe(parte: Element): (Text | Attr)[] {
  const nos: (Text | Attr)[] = [];
  const passeio = document.createTreeWalker(parte, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT);
  for (let no: Node | null = parte; no; no = passeio.nextNode()) {
    const dono = no instanceof HTMLElement ? no : no.parentElement;
    if (!dono?.translate) continue;
    if (no instanceof Text && !INTOCADOS.has(dono.tagName)) nos.push(no);
    else if (no instanceof HTMLElement)
      nos.push(...ATRIBUTOS_DE_TEXTO.flatMap((nome) => dono.getAttributeNode(nome) ?? []));
  }
  return nos;
}

function traduzir(no: Text | Attr, texto: Guardado): void {
  // Code has replaced the text.
  if (comTeclasDaqui(no.nodeValue ?? '') !== comTeclasDaqui(texto.mostrado)) {
    guardados.delete(no);
    return;
  }
  const { original } = texto;
  const chave = no instanceof Text ? original.trim().replace(/\s+/g, ' ') : original;
  if (traducao(chave, 'en') === undefined) return;
  // The blanks around it belong to the layout of inline elements.
  texto.mostrado = no instanceof Text ? original.replace(original.trim(), () => T(chave)) : T(chave);
  no.nodeValue = texto.mostrado;
}

function donoDe(no: Text | Attr): Element | null {
  return no instanceof Attr ? no.ownerElement : no.parentElement;
}
