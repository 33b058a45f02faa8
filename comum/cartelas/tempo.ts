// When a card is on the screen. What it gives up of its time, to another card or at the video's end, it remembers, and gets
// back when there is room again.

import { inteira } from '../legendas.ts';
import { arredondar, ENCOSTADO } from '../numeros.ts';
import { CARTELA_MINIMA, RAJADA_MINIMA } from '../projeto/itens.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { comDitas, ditasDe, emOutroInicio, falasDe } from './ditas.ts';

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
  const ditas = emOutroInicio(ditasDe(cartela), arredondar(Math.max(0, inicio), 3) - cartela.inicio);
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
  // What it says before the film begins isn't said later for that.
  const ditas = inicio < 0 ? emOutroInicio(ditasDe(cartela), -inicio) : [];
  if (ditas.length) Object.assign(cartela, comDitas(cartela, ditas));
  porTempos(cartela, { inicio, fim }, { inicio: inicio + antes, fim: fim + depois });
}

/** When a caption's words are said, if they don't follow one another as it shows them, and how many seconds it stands behind that. */
export type NaHora = { atraso?: number; ditas?: readonly Trecho[] | undefined };

/** Has the card changed where its words are said, and puts what is left as far behind them. */
export function naHoraDela(
  cartela: Cartela,
  { atraso = 0, ditas }: NaHora,
  mudar: (cartela: Cartela) => Cartela[],
): Cartela[] {
  if (!atraso && !ditas) return mudar(cartela);
  const antes = ditas && { ...cartela };
  porEm(cartela, cartela.inicio - atraso, cartela.fim - atraso);
  if (ditas) dizerEm(cartela, ditas);
  const { inicio } = cartela;
  const suas = ditasDe(cartela);
  const partes = mudar(cartela);
  // What has only moved goes on following one another as it did.
  if (antes && partes[0] === cartela && ditasDe(cartela) === suas) {
    const passo = cartela.inicio - inicio;
    porEm(Object.assign(cartela, antes), antes.inicio + passo, antes.fim + passo);
  } else for (const parte of partes) afastar(parte, atraso);
  return partes;
}

/** Has its words said at these moments. It goes on beginning before them and ending behind them, in a time that runs so fast. */
export function dizerEm(cartela: Cartela, ditas: readonly Trecho[], rapidez = 1): void {
  const [toda, eram] = [inteira(cartela), falasDe(cartela)];
  const suas = ditasDe(cartela).map((dita, i) => ({ ...dita, de: ditas[i]!.inicio, ate: ditas[i]!.fim }));
  porTempos(cartela, {
    inicio: ditas[0]!.inicio + (toda.inicio - eram[0]!.inicio) * rapidez,
    fim: ditas.at(-1)!.fim + (toda.fim - eram.at(-1)!.fim) * rapidez,
  });
  if (suas.length) Object.assign(cartela, comDitas(cartela, emOutroInicio(suas, cartela.inicio)));
}

/** Moves it so much behind its words, and ahead of them no further than to the film's start. */
export function afastar(cartela: Cartela, atraso: number): void {
  const passo = Math.max(atraso, -cartela.inicio);
  porEm(cartela, cartela.inicio + passo, cartela.fim + passo);
}

/** Behind the film's end, late cards would be read over black: they end with it, one after the other, and stand no earlier than their words. */
export function caberNoFilme(
  cartelas: readonly Cartela[],
  atrasoDe: (cartela: Cartela) => number | undefined,
  acaba: number,
): void {
  let ate = acaba;
  for (const cartela of cartelas.toSorted((a, b) => b.inicio - a.inicio)) {
    const passo = Math.min(atrasoDe(cartela) ?? 0, cartela.fim - ate);
    if (passo <= 0) continue;
    porEm(cartela, cartela.inicio - passo, cartela.fim - passo);
    ate = cartela.inicio;
  }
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
