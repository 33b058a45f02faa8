// In a narrow window the library is a drawer, opened from the top bar. The Director, one of its tabs, is also
// opened by a button in the footer.

import { editorCoberto } from '../app/cobertura.ts';
import { dialogoAberto } from '../app/dialogo.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';

const JANELA_ESTREITA = '(max-width: 940px)';

export function ligarGaveta(): void {
  const fecharComEscape = (e: KeyboardEvent): void => {
    if (e.key !== 'Escape' || !aberta() || dialogoAberto() || editorCoberto()) return;
    e.preventDefault();
    alternarBiblioteca(false);
  };
  window.addEventListener('keydown', fecharComEscape, { capture: true });
  // The drawer lies over the timeline's tools: whoever tabs on to them must see where the focus is.
  window.addEventListener('keyup', (e) => {
    if (e.key === 'Tab' && aberta() && cobreOFoco()) marcar(false);
  });
  // A library left open would come back by itself when the window narrows again.
  matchMedia(JANELA_ESTREITA).addEventListener('change', () => marcar(false));
}

export function alternarBiblioteca(abrir = !aberta()): void {
  marcar(abrir);
  const importar = elemento('e-importar');
  const primeiro = importar.checkVisibility() ? importar : elemento('abas-esq').querySelector('button');
  (abrir ? primeiro : elemento('b-biblioteca'))?.focus({ preventScroll: true });
}

/** Opens the drawer for a function whose result appears in it. In a wide window the library is always in view. */
export function mostrarBiblioteca(): void {
  if (bibliotecaEmGaveta()) marcar(true);
}

export function bibliotecaEmGaveta(): boolean {
  return matchMedia(JANELA_ESTREITA).matches;
}

/** Hides the footer's Director button while the Director's tab is open: the button would lead to that same tab. */
export function atualizarDiretorFlutuante(): void {
  const abaAVista = APP.abaEsq === 'diretor' && elemento('lista-esq').checkVisibility();
  elemento('b-diretor').hidden = APP.modo !== 'estudio' || abaAVista;
}

function aberta(): boolean {
  return elemento('col-esq').classList.contains('aberta');
}

function cobreOFoco(): boolean {
  const gaveta = elemento('col-esq');
  const foco = document.activeElement;
  if (!foco || gaveta.contains(foco)) return false;
  const { left, top, width, height } = foco.getBoundingClientRect();
  return gaveta.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

function marcar(abrir: boolean): void {
  elemento('col-esq').classList.toggle('aberta', abrir);
  elemento('b-biblioteca').setAttribute('aria-expanded', String(abrir));
  atualizarDiretorFlutuante();
}
