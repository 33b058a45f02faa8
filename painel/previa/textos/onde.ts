// Tells the edits that keep texts apart where the lines of each card stand in the film, and the stage which titles give way in
// its format.

import { type LugarNoQuadro, type Onde, type OndeEm, titulosQueCedem } from '../../../comum/cartelas.ts';
import { linhasNoQuadro } from '../../../comum/legendas.ts';
import type { Cartela, Trecho } from '../../../comum/projeto.ts';
import { APP } from '../../app/estado.ts';
import { elemento } from '../../elementos.ts';
import { dimensoesDaSaida } from '../quadro.ts';
import { familiasDaCartela } from './fontes.ts';
import { medidorDe } from './pincel.ts';

export const ondeFicamEm: OndeEm = (formato) => {
  const [L, A] = dimensoesDaSaida(formato);
  // Only measured on: the painter sets a size before it draws.
  const ctx = elemento('camada-texto').getContext('2d');
  return (cartela) =>
    ctx && linhasNoQuadro(cartela, { L, A }, medidorDe({ ctx, familias: familiasDaCartela(cartela.fonte) }));
};

export function ondeFicam(): Onde {
  return ondeFicamEm(APP.projeto.formato);
}

/** Where the titles are drawn that don't stand in their own place. With `em`, only those that are seen then. */
export function lugaresCedidos(em?: Trecho): Map<Cartela, LugarNoQuadro> {
  const cedem = titulosQueCedem(APP.projeto, ondeFicamEm, em);
  return new Map(cedem.flatMap(({ partes, lugar }) => partes.map((parte) => [parte, lugar] as const)));
}

/** Before a hand changes their place: it starts from what it sees, and chooses for this format. */
export function assumirLugar(cartelas: readonly Cartela[]): void {
  const cedidos = lugaresCedidos();
  for (const cartela of cartelas) {
    Object.assign(cartela, cedidos.get(cartela));
    delete cartela._formato;
  }
}
