// A clip's fades, as the corners that they darken, and the handles by which they are pulled.

import type { Clipe } from '../../../comum/projeto.ts';
import { CORES, pretoA } from '../cores.ts';
import { TL } from '../estado.ts';
import { alcasDeFade, type Caixa } from '../geometria.ts';
import { type Pincel, poligono } from './pincel.ts';

/**
 * Also true for a clip without fades when it is TL.sobreClipe, because pintarFades draws both
 * handles on that one whatever its fades are.
 */
export const temFades = (clipe: Clipe): boolean =>
  clipe.fadeEntrada > 0 || clipe.fadeSaida > 0 || clipe === TL.sobreClipe;

export function pintarFades(p: Pincel, clipe: Clipe, caixa: Caixa): void {
  const { entrada, saida } = alcasDeFade(clipe, caixa);
  if (clipe.fadeEntrada > 0) escurecerCanto(p, caixa, caixa.x, entrada);
  if (clipe.fadeSaida > 0) escurecerCanto(p, caixa, caixa.x + caixa.w, saida);
  if (clipe !== TL.sobreClipe) return;
  p.fillStyle = CORES.acento;
  for (const x of [entrada, saida]) {
    p.beginPath();
    p.arc(x, caixa.y + 4, 5, 0, 2 * Math.PI);
    p.fill();
  }
}

/**
 * With `borda` at 100, `alca` at 130 and h 40, the triangle has its corners at (100, y), (130, y)
 * and (100, y + 40).
 */
function escurecerCanto(p: Pincel, { y, h }: Caixa, borda: number, alca: number): void {
  poligono(p, [borda, y], [alca, y], [borda, y + h]);
  p.fillStyle = pretoA(0.55);
  p.fill();
  // A new path, so that the stroke follows the slope alone and not the triangle's other two sides.
  p.beginPath();
  p.moveTo(borda, y + h);
  p.lineTo(alca, y);
  p.strokeStyle = CORES.acento;
  p.lineWidth = 1.5;
  p.stroke();
}
