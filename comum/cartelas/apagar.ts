// Somebody deletes a card.

import { porInicio } from '../projeto/normalizar.ts';
import type { Cartela, Trilha } from '../projeto/tipos.ts';
import { comDitas, ditasDe } from './ditas.ts';
import { ehLegenda } from './dono.ts';

/** Of a caption, the word beside it remembers that: made anew, captions must not bring back what is said there. */
export function apagarCartela(trilha: Trilha, cartela: Cartela): void {
  trilha.textos = trilha.textos.filter((uma) => uma !== cartela);
  if (!ehLegenda(cartela) || !ditasDe(cartela).length) return;
  const faladas = trilha.textos.filter((uma) => ehLegenda(uma) && ditasDe(uma).length).sort(porInicio);
  const antes = faladas.findLast((uma) => uma.inicio < cartela.inicio);
  const aoLado = antes ?? faladas[0];
  if (!aoLado) return;
  const ditas = ditasDe(aoLado);
  const i = antes ? ditas.length - 1 : 0;
  Object.assign(aoLado, comDitas(aoLado, ditas.with(i, { ...ditas[i]!, calou: true })));
}
