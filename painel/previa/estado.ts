// What the player remembers between frames, and the two things that every painter of the preview asks:
// which moment it shows, and in which element.

import { elemento } from '../elementos.ts';
import { TL } from '../timeline/estado.ts';
import type { Trecho } from './sincronia.ts';

/** The element that is the clock, with the place of its clip as it stood when the element was put there. */
export type Ancora = { el: HTMLMediaElement; clipe: Trecho };

type Player = {
  tocando: boolean;
  /** 1, 2 or 4; backward below 0. Stopping leaves it as it is. */
  taxa: number;
  /** The stopwatch: the needle stood at `cursorBase` seconds when the page's clock read `relogioBase` ms. */
  relogioBase: number;
  cursorBase: number;
  ancora: Ancora | null;
  /** The second to which the needle went without a hand, by playing or with an edit; null once a hand has moved it. */
  tocouAte: number | null;
  /** The play loop's next step: the animation frame, and the timer that stands in where none comes. */
  quadro: { animacao: number; prazo: number } | null;
  /** The sound elements, by track id, "|" and the clip's `_id`. */
  audios: Map<string, HTMLMediaElement>;
  /** The file that the element on show holds or is loading. */
  clipeNoAr: string | null;
  usarProxy: boolean;
  /** Files that the page could not decode: they go through their proxy whatever `usarProxy` says. */
  exigemProxy: Set<string>;
  proxiesProntos: Set<string>;
  /** Files that were opened once more after a failure and have shown nothing since, by element and path. */
  insistidos: Set<string>;
  /** The present version of each file that was written anew while the page was open. */
  regravados: Map<string, string>;
  /** Of the view only; 1 is 100 %. */
  zoomPalco: number;
};

export const PLAYER: Player = {
  tocando: false,
  taxa: 1,
  relogioBase: 0,
  cursorBase: 0,
  ancora: null,
  tocouAte: null,
  quadro: null,
  audios: new Map(),
  clipeNoAr: null,
  usarProxy: true,
  exigemProxy: new Set(),
  proxiesProntos: new Set(),
  insistidos: new Set(),
  regravados: new Map(),
  zoomPalco: 1,
};

/** The moment under the pointer while it skims the timeline, and the frame that is to show it. */
export const ESPIA: { t: number | null; quadro: number | null } = { t: null, quadro: null };

export function tempoDoPreview(): number {
  return PLAYER.tocando ? TL.cursor : (ESPIA.t ?? TL.cursor);
}

/** The element on show. Another one takes its place at a cut: ask each time and keep no reference. */
export function videoNoAr(): HTMLVideoElement {
  return elemento('video');
}

/** The blurred copy behind it, which changes along with it. */
export function fundoNoAr(): HTMLVideoElement {
  return elemento('video-fundo');
}
