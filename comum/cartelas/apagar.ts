// Somebody deletes a card.

import type { Cartela, Projeto, Trilha } from '../projeto/tipos.ts';
import { anotarEscrita } from './escritas.ts';

export function apagarCartela(
  projeto: Pick<Projeto, 'trilhas' | '_escritas'>,
  trilha: Trilha,
  cartela: Cartela,
): void {
  // Compares by identity, so another card with the same text and times stays on the track.
  trilha.textos = trilha.textos.filter((uma) => uma !== cartela);
  anotarEscrita(projeto, cartela);
}
