// The way from a property to its gallery. The inspector never lists these by name: they are chosen by eye.

import { APP } from '../app/estado.ts';
import { abrirAbaEsq } from '../cromo/abas-esquerda.ts';
import { mostrarBiblioteca } from '../cromo/gaveta.ts';
import { trocarModo } from '../cromo/telas.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';

export type Galeria = 'transicoes' | 'movimentos' | 'rampas' | 'looks' | 'legendas';

/** `atual` names what is applied now. Both texts are Portuguese; they are translated here. */
export function botaoGaleria(aba: Galeria, rotulo: string, atual: string): HTMLButtonElement {
  return el(
    'button',
    { class: 'gal-botao', title: T('Abrir a galeria com prévia'), onclick: () => abrirGaleria(aba) },
    el('span', { class: 'rot' }, T(rotulo)),
    el('b', {}, T(atual)),
    el('span', { class: 'ir' }, `${T('galeria')} ›`),
  );
}

export function abrirGaleria(aba: Galeria): void {
  if (APP.modo !== 'estudio') trocarModo('estudio');
  mostrarBiblioteca();
  abrirAbaEsq(aba);
}
