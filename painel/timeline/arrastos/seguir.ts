// What all drags on the canvas share, and the rule for those that change the project: such a drag works
// from values taken at its press, so it must not outlive the project, or the state of it, that it took them from.

import { porInicio, type Trilha } from '../../../comum/projeto.ts';
import { mantendoSelecao } from '../../app/selecao.ts';
import { type Arrasto, arrastar } from '../../kit/arrastar.ts';
import { seg } from '../geometria.ts';
import { TELA } from '../medidas.ts';
import { agendar } from '../tela.ts';
import { pontoDe } from '../zonas.ts';

/** `d` is the way from the press in seconds, whatever the wheel did to the view meanwhile; `dy` in pixels. */
export type Movimento = { x: number; y: number; d: number; dy: number };

export type Edicao = {
  /** Once, before the first move: a mere click changes nothing. */
  aoComecar?: () => void;
  aoMover: (movimento: Movimento) => void;
  /** Takes the drag's marks off the canvas, however it ends. */
  aoLimpar?: () => void;
  /** Released, cancelled by the system, or the window lost the focus. */
  aoSoltar: (moveu: boolean) => void;
};

let abandonar: (() => void) | null = null;

/** Follows the pointer anywhere in the window, and paints after each move and at the end. */
export function seguirPonteiro(aperto: PointerEvent, { aoMover, aoTerminar, ...resto }: Arrasto): () => void {
  return arrastar(TELA.canvas ?? document.body, aperto, {
    ...resto,
    aoMover(e, dx, dy) {
      aoMover(e, dx, dy);
      agendar();
    },
    aoTerminar(solta, moveu) {
      aoTerminar?.(solta, moveu);
      agendar();
    },
  });
}

export function seguirEdicao(aperto: PointerEvent, { aoComecar, aoMover, aoLimpar, aoSoltar }: Edicao): void {
  abandonarArrasto();
  const t0 = seg(pontoDe(aperto).x);
  let comecou = false;
  const parar = seguirPonteiro(aperto, {
    aoMover(e, _, dy) {
      if (!comecou) aoComecar?.();
      comecou = true;
      const { x, y } = pontoDe(e);
      aoMover({ x, y, d: seg(x) - t0, dy });
    },
    aoTerminar(_, moveu) {
      abandonarArrasto();
      aoSoltar(moveu);
    },
  });
  abandonar = () => {
    parar();
    aoLimpar?.();
    agendar();
  };
}

/** Pixels from the press. A hand trembles by one or two, and sinks a little while it pulls sideways. */
const RUMO_CERTO = 6;

/**
 * For a press that may begin one of two drags: the way of the pull decides, and a click counts as a pull sideways. It listens
 * before the drag that it begins, which so hears the deciding move, too, and counts its way from the press.
 */
export function seguirPeloRumo(aperto: PointerEvent, deLado: () => void, paraCimaOuBaixo: () => void): void {
  abandonarArrasto();
  const escuta = new AbortController();
  const ouvir = (tipo: 'pointermove' | 'pointerup', rumo: (dx: number, dy: number) => (() => void) | null) =>
    window.addEventListener(
      tipo,
      (e) => {
        if (e.pointerId !== aperto.pointerId) return;
        const comecar = rumo(e.clientX - aperto.clientX, e.clientY - aperto.clientY);
        if (!comecar) return;
        abandonarArrasto();
        comecar();
      },
      { capture: true, signal: escuta.signal },
    );
  ouvir('pointermove', (dx, dy) => {
    if (Math.hypot(dx, dy) < RUMO_CERTO) return null;
    return Math.abs(dy) > Math.abs(dx) ? paraCimaOuBaixo : deLado;
  });
  ouvir('pointerup', () => deLado);
  window.addEventListener('pointercancel', abandonarArrasto, escuta);
  window.addEventListener('blur', abandonarArrasto, escuta);
  abandonar = () => escuta.abort();
}

/** Ends the drag that is changing the project, if there is one, and neither changes nor reports anything. */
export function abandonarArrasto(): void {
  const encerrar = abandonar;
  abandonar = null;
  encerrar?.();
}

export const arrastando = (): boolean => abandonar !== null;

/** Puts the items of these tracks in order of start; the selections follow their items. */
export function ordenar(...trilhas: Trilha[]): void {
  mantendoSelecao(() => {
    for (const { clipes, textos } of new Set(trilhas)) {
      clipes.sort(porInicio);
      textos.sort(porInicio);
    }
  });
}
