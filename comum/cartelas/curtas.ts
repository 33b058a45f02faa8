// Cards of single words. A project keeps every card on screen for a moment at least, which is longer than most
// short words are spoken.

import { duracaoMinima } from '../projeto/itens.ts';

/**
 * In the order of time. Each short card gets that moment only until the next begins, or both would be drawn at once. The
 * last one gets it until `acaba`, where the film ends: it would stand alone over black.
 */
export function semCobrirASeguinte<C extends { inicio: number; fim: number; ritmo?: unknown }>(
  cartelas: readonly C[],
  acaba = Number.POSITIVE_INFINITY,
): C[] {
  return cartelas.map((cartela, i) => {
    const seguinte = cartelas[i + 1]?.inicio ?? acaba;
    const cobriria = cartela.fim <= seguinte && cartela.inicio + duracaoMinima(cartela) > seguinte;
    return cobriria ? { ...cartela, fim: seguinte, ritmo: 'rajada' } : cartela;
  });
}
