// When a card is on the screen. What it gives up of its time, to another card or at the video's end, it remembers, and gets
// back when there is room again.

import { inteira } from '../legendas.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { CARTELA_MINIMA, RAJADA_MINIMA } from '../projeto/itens.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { comDitas, ditasDe, emOutroInicio } from './ditas.ts';

/** Seconds. Nobody can read a card that stands for less, or hear such a word. */
export const LEGIVEL = 0.1;

/** Gives a card back what it gave up, up to this moment. */
export function devolver(cartela: Cartela, ate: number): void {
  const { inicio, fim } = inteira(cartela);
  if (cartela._cedeu) mostrarEm(cartela, { inicio, fim: Math.max(cartela.fim, Math.min(fim, ate)) });
}

/**
 * Shows the card in a part of its whole time. Its words stay where they are said: those behind a new end are lit in its last
 * moments.
 */
export function mostrarEm(
  cartela: Cartela,
  { inicio = cartela.inicio, fim = cartela.fim }: Partial<Trecho>,
): void {
  const toda = inteira(cartela);
  const ditas = emOutroInicio(ditasDe(cartela), arredondar(inicio, 3) - cartela.inicio);
  if (ditas.length) Object.assign(cartela, comDitas(cartela, ditas));
  porTempos(cartela, { inicio, fim }, toda);
}

/** Its times once one of them is `t`. Set past the other one, it moves the card, which keeps its length. */
export function comTempo({ inicio, fim }: Trecho, qual: keyof Trecho, t: number): Trecho {
  const dura = Math.max(fim - inicio, 0);
  if (qual === 'inicio') return { inicio: t, fim: t < fim ? fim : arredondar(t + dura, 3) };
  return { inicio: t > inicio ? inicio : arredondar(Math.max(0, t - dura), 3), fim: t };
}

/** Moves it there with its words, and with what it gave up. */
export function porEm(cartela: Cartela, inicio: number, fim: number): void {
  const toda = inteira(cartela);
  const [antes, depois] = [toda.inicio - cartela.inicio, toda.fim - cartela.fim];
  porTempos(cartela, { inicio, fim }, { inicio: inicio + antes, fim: fim + depois });
}

/** `toda` is its whole time, if it gives up some of that. */
export function porTempos(cartela: Cartela, { inicio, fim }: Trecho, toda: Trecho = { inicio, fim }): void {
  cartela.inicio = arredondar(Math.max(0, inicio), 3);
  cartela.fim = arredondar(Math.max(fim, cartela.inicio + RAJADA_MINIMA), 3);
  delete cartela.fimOriginal;
  delete cartela._cedeu;
  if (cartela.inicio - toda.inicio > ENCOSTADO || toda.fim - cartela.fim > ENCOSTADO) {
    const [de, ate] = [arredondar(toda.inicio, 3), arredondar(toda.fim, 3)];
    cartela._cedeu = { inicio: cartela.inicio, fim: cartela.fim, de, ate };
    cartela.fimOriginal = ate;
  }
  // The project would stretch a short card over the next one.
  if (arredondar(cartela.fim - cartela.inicio, 3) < CARTELA_MINIMA) cartela.ritmo = 'rajada';
}
