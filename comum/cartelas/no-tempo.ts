// A card's place in time, with its words counted on the timeline instead of from the card's start.

import { arredondar } from '../numeros.ts';
import { CARTELA_MINIMA } from '../projeto/itens.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';

const MENOR_PALAVRA = 0.01;

export function seCobrem(a: Trecho, b: Trecho): boolean {
  return a.fim > b.inicio && b.fim > a.inicio;
}

export function palavrasNoFilme({ inicio, palavras }: Cartela): PalavraCronometrada[] {
  return (palavras ?? []).map((palavra) => ({
    ...palavra,
    de: inicio + palavra.de,
    ate: inicio + palavra.ate,
  }));
}

/** Whether too little is left of a card without timed words: the rest stands over the end of what it says. */
export function quaseNada(sobra: number, duracao: number): boolean {
  return sobra < Math.max(duracao / 4, Math.min(CARTELA_MINIMA, duracao / 2));
}

/** Changes the card in place. All times are seconds of the timeline. */
export function porTempos(cartela: Cartela, de: number, ate: number, palavras: PalavraCronometrada[]): void {
  const inicio = arredondar(Math.max(0, de), 3);
  const fim = arredondar(Math.max(ate, inicio + MENOR_PALAVRA), 3);
  // What it begins with now was heard as much later.
  if (cartela._ouvidaAos !== undefined)
    cartela._ouvidaAos = arredondar(cartela._ouvidaAos + inicio - cartela.inicio, 2);
  Object.assign(cartela, { inicio, fim });
  // The project would stretch a short card over the next one.
  if (arredondar(fim - inicio, 3) < CARTELA_MINIMA) cartela.ritmo = 'rajada';
  if (!cartela.palavras) return;
  // A word is lit until the next one begins, so they must stay in the order of the text.
  let livre = Number.NEGATIVE_INFINITY;
  cartela.palavras = palavras.map((palavra) => {
    const comeca = Math.max(palavra.de, livre);
    livre = comeca + MENOR_PALAVRA;
    const acaba = Math.max(palavra.ate, livre);
    return { ...palavra, de: arredondar(comeca - inicio, 3), ate: arredondar(acaba - inicio, 3) };
  });
}
