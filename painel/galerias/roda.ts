// The wheel over the preview steps the clip that is seen there through the ready looks. LUTs stay in the gallery: they
// are too many, and too alike to tell apart at a glance.

import { recusarAcao } from '../app/aviso.ts';
import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { clipeEm, PLAYER, soEste } from '../previa.ts';
import { cursor } from '../timeline.ts';
import { exigirClipe } from './clipe.ts';
import { ORIGINAL } from './galeria.ts';
import { lookDe, looksProntos, mudarLook } from './looks.ts';

/**
 * A trackpad sends dozens of small events for one swipe, and more while it runs out: one look for each. A step takes this much
 * scroll, and so many milliseconds from the one before; without an event for `pausa` milliseconds a swipe is over.
 */
const PASSO = { pixels: 40, ms: 320, pausa: 150 };
const PIXELS_POR_LINHA = 16;
const DURACAO_DO_SELO = 1000;

let selo: HTMLElement | undefined;
let sumico: number | undefined;

/** Once, at start-up. */
export function ligarRodaDeFiltros(): void {
  let acumulado = 0;
  let passou = false;
  let [ultimo, ultimoPasso] = [-Infinity, -Infinity];
  const rodar = (e: WheelEvent): void => {
    if (!trocaOLook(e)) return;
    e.preventDefault();
    // The page may be late to hear of an event, after it has painted a look.
    const { timeStamp: agora } = e;
    if (agora - ultimo > PASSO.pausa) [acumulado, passou] = [0, false];
    ultimo = agora;
    if (passou) return;
    const delta = Math.abs(e.deltaY) >= Math.abs(e.deltaX) ? e.deltaY : e.deltaX;
    acumulado += delta * (e.deltaMode === e.DOM_DELTA_LINE ? PIXELS_POR_LINHA : 1);
    if (Math.abs(acumulado) < PASSO.pixels || agora - ultimoPasso < PASSO.ms) return;
    passou = true;
    ultimoPasso = agora;
    passar(acumulado > 0 ? 1 : -1);
  };
  // The framing handles lie over the frame and are not its children, so the stage has to listen.
  elemento('palco').addEventListener('wheel', rodar, { passive: false });
}

export function lista(): string[] {
  return looksProntos().map(({ id }) => id);
}

/** Answers the look that the clip has now; null when there is no clip to change. Whatever is selected, it is the one that is seen. */
export function passar(passo: 1 | -1): string | null {
  const visto = clipeEm(cursor());
  if (!visto) recusarAcao(T('selecione um clipe — ou leve a agulha até um'));
  const alvo = visto && exigirClipe('imagem', visto);
  if (!alvo) return null;
  const ciclo = lista();
  const atual = ciclo.indexOf(lookDe(alvo.c));
  const lugar = atual < 0 ? 0 : (atual + passo + ciclo.length) % ciclo.length;
  const id = ciclo[lugar] ?? ORIGINAL;
  anunciar(mudarLook(alvo, id, soEste(alvo)), `${lugar + 1} / ${ciclo.length}`);
  return id;
}

/** With Meta or Control the wheel zooms the stage, and whoever has zoomed in is looking at a detail. */
function trocaOLook({ metaKey, ctrlKey, clientX: x, clientY: y }: WheelEvent): boolean {
  if (metaKey || ctrlKey || PLAYER.zoomPalco > 1.001) return false;
  if (APP.modo !== 'estudio' && APP.modo !== 'simples') return false;
  const { left, right, top, bottom } = elemento('quadro').getBoundingClientRect();
  return x >= left && x <= right && y >= top && y <= bottom;
}

function anunciar(nome: string, contagem: string): void {
  selo ??= elemento('palco').appendChild(el('div', { id: 'filtro-roda', 'aria-live': 'polite' }));
  selo.replaceChildren(el('b', {}, nome), el('small', {}, contagem));
  selo.classList.add('vis');
  window.clearTimeout(sumico);
  sumico = window.setTimeout(() => selo?.classList.remove('vis'), DURACAO_DO_SELO);
}
