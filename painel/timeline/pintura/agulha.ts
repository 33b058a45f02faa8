// The marks that tell a moment: the line under the pointer, the label of a trim and the playhead.

import { acentoA, brancoA, CORES } from '../cores.ts';
import { TL } from '../estado.ts';
import { px } from '../geometria.ts';
import { TELA } from '../medidas.ts';
import { pintarEtiqueta } from './etiqueta.ts';
import { dentroDaTela, type Pincel, poligono, preencher } from './pincel.ts';

export function pintarAgulha(p: Pincel): void {
  // With the blade in hand the line is where it would cut.
  const corDoSkim = TL.ferramenta === 'lamina' ? acentoA(0.9) : brancoA(0.35);
  if (TL.skimT !== null) riscar(p, Math.round(px(TL.skimT)), TL.alturaRegua, corDoSkim);
  if (TL.rotuloAparo) pintarEtiqueta(p, TL.rotuloAparo);

  const x = Math.round(px(TL.cursor));
  if (!dentroDaTela(x)) return;
  riscar(p, x, 0, CORES.agulha);
  poligono(p, [x - 5.5, 0], [x + 6.5, 0], [x + 0.5, 9]);
  p.fill();
}

function riscar(p: Pincel, x: number, y: number, cor: string): void {
  preencher(p, { x, y, w: 1, h: TELA.altura - y }, cor);
}
