// The table of galleries. A row's id is its pill in the library; the pill's list, the cards, the marks
// and the drop on the timeline all follow from the row.

import { type Galeria, nomeEm } from './galeria.ts';
import { LEGENDAS } from './legendas.ts';
import { LOOKS } from './looks.ts';
import { MOVIMENTOS } from './movimentos.ts';
import { RAMPAS } from './rampas.ts';
import { TRANSICOES } from './transicoes.ts';

export const TIPOS = {
  transicoes: TRANSICOES,
  looks: LOOKS,
  legendas: LEGENDAS,
  rampas: RAMPAS,
  movimentos: MOVIMENTOS,
} satisfies Record<string, Galeria>;

export type AbaDeGaleria = keyof typeof TIPOS;

export const ABAS: readonly AbaDeGaleria[] = Object.keys(TIPOS).filter(ehGaleria);

export function ehGaleria(aba: unknown): aba is AbaDeGaleria {
  return typeof aba === 'string' && Object.hasOwn(TIPOS, aba);
}

/** The name on an item's card, in Portuguese; the id itself for an unknown item. */
export function nomeDe(aba: AbaDeGaleria, id: string): string {
  return nomeEm(TIPOS[aba].itens(), id);
}
