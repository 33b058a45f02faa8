// When a card is on the screen. What it gives up of its time, to another card or at the video's end, it remembers, and gets
// back when there is room again.

import { fimInteiro } from '../legendas.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { CARTELA_MINIMA } from '../projeto/itens.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { comDitas, ditasDe, emOutroInicio } from './ditas.ts';

const MENOR_CARTELA = 0.01;

/** When it would be shown if it hadn't given way. A start that a hand has moved stands where the person wants it. */
export function inteira(cartela: Cartela): Trecho {
  const { inicio, _aparada, _cedeu } = cartela;
  return { inicio: _aparada || !_cedeu ? inicio : inicio - _cedeu.inicio, fim: fimInteiro(cartela) };
}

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

/** Moves it there with its words, and with what it gave up. */
export function porEm(cartela: Cartela, inicio: number, fim: number): void {
  const toda = inteira(cartela);
  const [antes, depois] = [toda.inicio - cartela.inicio, toda.fim - cartela.fim];
  porTempos(cartela, { inicio, fim }, { inicio: inicio + antes, fim: fim + depois });
}

/** `toda` is its whole time, if it gives up some of that. */
export function porTempos(cartela: Cartela, { inicio, fim }: Trecho, toda: Trecho = { inicio, fim }): void {
  cartela.inicio = arredondar(Math.max(0, inicio), 3);
  cartela.fim = arredondar(Math.max(fim, cartela.inicio + MENOR_CARTELA), 3);
  delete cartela.fimOriginal;
  delete cartela._cedeu;
  const _cedeu = {
    inicio: arredondar(Math.max(0, cartela.inicio - toda.inicio), 3),
    fim: arredondar(Math.max(0, toda.fim - cartela.fim), 3),
  };
  if (_cedeu.inicio > ENCOSTADO || _cedeu.fim > ENCOSTADO)
    Object.assign(cartela, { fimOriginal: arredondar(cartela.fim + _cedeu.fim, 3), _cedeu });
  // The project would stretch a short card over the next one.
  if (arredondar(cartela.fim - cartela.inicio, 3) < CARTELA_MINIMA) cartela.ritmo = 'rajada';
}
