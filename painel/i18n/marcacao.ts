// Translates the texts that stand in the markup. Each element keeps its Portuguese, and every pass starts
// from that: what the screen shows may already be another language.

import { T, traducao } from './consulta.ts';
import { ATRIBUTOS_DE_TEXTO } from './teclas.ts';

const INTOCADOS = new Set(['SCRIPT', 'STYLE', 'TEXTAREA', 'CODE']);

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
  for (const texto of textosDe(raiz)) traduzirTexto(texto);
  for (const nome of ATRIBUTOS_DE_TEXTO)
    for (const alvo of raiz.querySelectorAll<HTMLElement>(`[${nome}]`)) traduzirAtributo(alvo, nome);
}

function textosDe(raiz: HTMLElement): Text[] {
  const textos: Text[] = [];
  const passeio = document.createTreeWalker(raiz, NodeFilter.SHOW_TEXT);
  for (let no = passeio.nextNode(); no; no = passeio.nextNode())
    if (no instanceof Text && no.data.trim() && traduzivel(no.parentElement)) textos.push(no);
  return textos;
}

/** `translate="no"` is for what code writes and can't say again: a kept text would come back in its place. */
function traduzivel(pai: HTMLElement | null): boolean {
  return pai?.translate === true && !INTOCADOS.has(pai.tagName);
}

function traduzirTexto(texto: Text): void {
  const pai = texto.parentElement;
  if (!pai) return;
  const lugar = `qi18n${[...pai.childNodes].indexOf(texto)}`;
  const original = guardado(pai, lugar, texto.data, numaLinha(texto.data));
  // The blanks around it belong to the layout of inline elements.
  if (original !== undefined) texto.data = original.replace(original.trim(), () => T(numaLinha(original)));
}

function traduzirAtributo(alvo: HTMLElement, nome: string): void {
  const valor = alvo.getAttribute(nome) ?? '';
  const lugar = `qi18nAttr${nome.replace(/(?:^|-)(.)/g, (_, letra: string) => letra.toUpperCase())}`;
  const original = guardado(alvo, lugar, valor, valor);
  if (original !== undefined) alvo.setAttribute(nome, T(original));
}

/** The Portuguese that the element keeps; it begins to keep one only if the English table knows it. */
function guardado(alvo: HTMLElement, lugar: string, texto: string, chave: string): string | undefined {
  if (alvo.dataset[lugar] === undefined && traducao(chave, 'en') !== undefined) alvo.dataset[lugar] = texto;
  return alvo.dataset[lugar];
}

function numaLinha(texto: string): string {
  return texto.trim().replace(/\s+/g, ' ');
}
