// The presses that take no item: in the ruler the needle follows the pointer; on empty space a click puts
// it there, and a drag draws a band that selects the clips it touches.

import { fimDoClipe } from '../../../comum/projeto.ts';
import type { Selecao } from '../../app/estado.ts';
import { escolherVarios, lugarDe } from '../escolha.ts';
import { TL } from '../estado.ts';
import { linhas, seg } from '../geometria.ts';
import { imantar } from '../imantar.ts';
import { cursor } from '../vista.ts';
import { pontoDe } from '../zonas.ts';
import { seguirPonteiro } from './seguir.ts';

/** Pixels from the press; a shorter way is a click. */
const LACO_MINIMO = 6;

export function arrastarCursor(e: PointerEvent): void {
  levarAgulha(e);
  seguirPonteiro(e, { aoMover: levarAgulha, desdeOAperto: true });
}

export function arrastarMarquee(e: PointerEvent): void {
  const de = pontoDe(e);
  seguirPonteiro(e, {
    aoMover(agora, dx, dy) {
      if (!TL.marquee && Math.hypot(dx, dy) < LACO_MINIMO) return;
      const { x, y } = pontoDe(agora);
      const [x0, x1] = [Math.min(de.x, x), Math.max(de.x, x)];
      const [y0, y1] = [Math.min(de.y, y), Math.max(de.y, y)];
      TL.marquee = { x0, y0, x1, y1 };
      escolherVarios(clipesTocados(seg(x0), seg(x1), y0, y1));
    },
    aoTerminar(solta) {
      if (solta && !TL.marquee) levarAgulha(solta);
      TL.marquee = null;
    },
  });
}

function levarAgulha(e: PointerEvent): void {
  const t = cursor(imantar(seg(pontoDe(e).x), 'agulha'));
  TL.aoMoverCursor?.(t);
}

/** On locked and hidden tracks too: selecting changes nothing. */
function clipesTocados(de: number, ate: number, y0: number, y1: number): Selecao[] {
  return linhas()
    .filter(({ topo, altura }) => topo <= y1 && topo + altura >= y0)
    .flatMap(({ trilha }) =>
      trilha.clipes.flatMap((clipe, indice) =>
        clipe.inicio < ate && fimDoClipe(clipe) > de ? [lugarDe({ trilha, tipo: 'clipe', indice })] : [],
      ),
    );
}
