// Tells the edits that keep texts apart where the lines of each card stand in the film.

import type { Onde } from '../../../comum/cartelas.ts';
import { linhasNoQuadro } from '../../../comum/legendas.ts';
import { elemento } from '../../elementos.ts';
import { dimensoesDaSaida } from '../quadro.ts';
import { familiasDaCartela } from './fontes.ts';
import { medidorDe } from './pincel.ts';

export function ondeFicam(): Onde {
  const [L, A] = dimensoesDaSaida();
  // Only measured on: the painter sets a size before it draws.
  const ctx = elemento('camada-texto').getContext('2d');
  return (cartela) =>
    ctx && linhasNoQuadro(cartela, { L, A }, medidorDe({ ctx, familias: familiasDaCartela(cartela.fonte) }));
}
