// The small dark label that follows a gesture.

import { acentoA, CORES, FONTE_UI, pretoA } from '../cores.ts';
import { TL } from '../estado.ts';
import { TELA } from '../medidas.ts';
import { type Pincel, usarLetra } from './pincel.ts';

const ALTURA = 18;

/** Centred on `x` and above `y`, as far as the canvas's edges and the ruler allow. */
export function pintarEtiqueta(p: Pincel, { x, y, texto }: { x: number; y: number; texto: string }): void {
  usarLetra(p, { fonte: `11px ${FONTE_UI}`, cor: pretoA(0.88), lado: 'center' });
  const w = Math.round(p.measureText(texto).width + 14);
  const esquerda = Math.round(Math.max(4, Math.min(x - w / 2, TELA.largura - 4 - w)));
  const topo = Math.round(Math.max(TL.alturaRegua + 3, y - 24));
  p.beginPath();
  p.roundRect(esquerda + 0.5, topo + 0.5, w - 1, ALTURA - 1, 5);
  p.fill();
  p.strokeStyle = acentoA(0.85);
  p.lineWidth = 1;
  p.stroke();
  p.fillStyle = CORES.acentoTexto;
  p.fillText(texto, esquerda + w / 2, topo + ALTURA / 2 + 0.5);
}
