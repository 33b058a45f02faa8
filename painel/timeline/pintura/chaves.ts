// The row of a clip's keyframes.

import { instanteVisto } from '../../../comum/chaves.ts';
import { type Clipe, duracaoNaTimeline } from '../../../comum/projeto.ts';
import { acentoA, CORES } from '../cores.ts';
import { TL } from '../estado.ts';
import { type Caixa, chavesAVista, xDaChave, yDasChaves } from '../geometria.ts';
import { dentroDe, emPixels, type Pincel, poligono, preencher } from './pincel.ts';

const RAIO = 6;

/**
 * Heights come from the rounded box and the keys' x from the exact one. Without keys, or where
 * yDasChaves gives null, the clip gets no row at all.
 */
export function pintarChaves(p: Pincel, clipe: Clipe, exata: Caixa): void {
  const chaves = chavesAVista(clipe);
  if (!chaves.length) return;
  const caixa = emPixels(exata);
  const y = yDasChaves(caixa);
  if (y === null) return;

  // Clipped to the clip, so a diamond at its very start or end is cut in half.
  dentroDe(p, caixa, 0, () => {
    preencher(p, { ...caixa, y: y - 8, h: 16 }, 'rgba(15,15,15,0.72)');
    preencher(p, { ...caixa, y, h: 1 }, acentoA(0.34));
    p.strokeStyle = CORES.acento;
    p.lineWidth = 1.5;
    for (const chave of chaves) {
      const x = xDaChave(exata, chave, chaves);
      // Lit while dragged or within 0.05 s of the playhead: for a clip starting at 10 with a key
      // seen at 2, a playhead at 12.04 lights it and one at 12.06 doesn't.
      const acesa =
        chave === TL.chaveArrastada ||
        Math.abs(clipe.inicio + instanteVisto(chave, duracaoNaTimeline(clipe)) - TL.cursor) <= 0.05;
      poligono(p, [x, y - RAIO], [x + RAIO, y], [x, y + RAIO], [x - RAIO, y]);
      p.fillStyle = acesa ? CORES.acento : CORES.escuro;
      p.fill();
      p.stroke();
    }
  });
}
