// The transcript as running text. Its elements are built once for each transcript, and afterwards only their
// classes change: the scroll position stays, a double click lands on one word, and an hour of speech stays quick.

import { arredondar } from '../../comum/numeros.ts';
import { acabaFrase, temBranco } from '../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../comum/projeto.ts';
import { elemento } from '../elementos.ts';
import { classes, el } from '../kit/el.ts';
import { TX } from './estado.ts';
import { selecionada } from './riscar.ts';

/** A silence longer than this, in seconds, is marked between its two words. */
const PAUSA = 0.8;
/** A paragraph ends with the first sentence after `menor` words. The browser lays out only those in view. */
const PARAGRAFO = { menor: 200, maior: 400 };

type Pintura = {
  palavras: readonly PalavraCronometrada[];
  texto: HTMLElement;
  nos: HTMLElement[];
  /** The class of each word as last written. Reading it from the elements would cost more than all the rest. */
  aparencias: string[];
};

let pintura: Pintura | undefined;

export function pintarPalavras(): void {
  if (pintura?.palavras !== TX.palavras) pintura = montar(TX.palavras);
  marcarPalavras();
  if (pintura.texto.isConnected) return;
  elemento('tx-fala').replaceChildren(pintura.texto);
  elemento('tx-fala').scrollTop = 0;
}

/** Gives each word its look: struck, not in the film, selected, found. */
export function marcarPalavras(): void {
  if (pintura?.palavras !== TX.palavras) return;
  const { nos, aparencias } = pintura;
  const achadas = new Uint8Array(nos.length);
  for (const { inicio, fim } of TX.achados ?? []) achadas.fill(1, inicio, fim + 1);
  nos.forEach((no, i) => {
    const aparencia = classes(
      'palavra',
      !TX.mantidas[i] && 'riscada',
      !TX.tocadas[i] && 'fora',
      selecionada(i) && 'sel',
      achadas[i] === 1 && 'achada',
    );
    if (aparencia === aparencias[i]) return;
    aparencias[i] = aparencia;
    no.className = aparencia;
  });
}

export function mostrarPalavra(i: number): void {
  pintura?.nos[i]?.scrollIntoView({ block: 'nearest' });
}

function montar(palavras: readonly PalavraCronometrada[]): Pintura {
  const texto = el('div', { class: 'fala', translate: 'no' });
  let paragrafo = texto.appendChild(el('p'));
  let primeira = 0;
  const nos = palavras.map((palavra, i) => {
    const anterior = palavras[i - 1];
    if (anterior && fechaParagrafo(anterior, i - primeira)) {
      paragrafo = texto.appendChild(el('p'));
      primeira = i;
    }
    const pausa = anterior ? arredondar(palavra.de - anterior.ate, 3) : 0;
    if (pausa > PAUSA) paragrafo.append(el('i', { class: 'pausa' }, `⟨${pausa.toFixed(1)}s⟩`), ' ');
    const no = el('span', { 'data-i': i }, palavra.texto);
    const seguinte = palavras[i + 1];
    paragrafo.append(no, seguinte && !temBranco(palavra.texto, seguinte.texto) ? '' : ' ');
    return no;
  });
  return { palavras, texto, nos, aparencias: [] };
}

function fechaParagrafo({ texto }: PalavraCronometrada, quantas: number): boolean {
  return quantas >= (acabaFrase(texto) ? PARAGRAFO.menor : PARAGRAFO.maior);
}
