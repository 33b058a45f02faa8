// What the film plays of a file, as a request tells it.

import type { TrechoTocado } from '../../comum/api.ts';
import { numero } from '../../comum/numeros.ts';
import { registros } from '../../comum/registro.ts';
import { Recusa } from '../lib/mesa/http.ts';

/**
 * Undefined means that the request names no stretches. An empty list is something else, and is
 * refused.
 */
export function lerTrechos(pedido: unknown): TrechoTocado[] | undefined {
  if (pedido === undefined) return undefined;
  const lidos = registros(pedido).map(({ inicio, fim, dura }) => ({
    inicio: numero(inicio),
    fim: numero(fim),
    ...(numero(dura) > 0 && { dura: numero(dura) }),
  }));
  // One bad stretch refuses the whole list: {inicio: 2, fim: 2} fails, because the end has to lie
  // after the start.
  if (lidos.length && lidos.every(({ inicio, fim }) => inicio >= 0 && fim > inicio)) return lidos;
  throw new Recusa(400, 'trechos precisa de uma lista de {inicio, fim} em segundos, com fim > inicio');
}
