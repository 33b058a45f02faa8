// What a card says when, whether it is drawn word by word or as a whole, and how long it stands if no other one is in
// its way.

import { fimInteiro } from '../legendas.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';

type ComDitas = Partial<Pick<Cartela, 'palavras' | '_ditas'>>;

/** Seconds by which rounding, to the hundredth, may put a card behind its first word. */
const QUASE = 0.01;

/** Timed from the card's start. None in a card that somebody typed, or that came without times. */
export function ditasDe({ palavras, _ditas }: ComDitas): PalavraCronometrada[] {
  return palavras ?? _ditas ?? [];
}

/** The fields that hold these words in a card that is drawn like this one. */
export function comDitas(cartela: ComDitas, ditas: PalavraCronometrada[] | null): ComDitas {
  const { palavras, _ditas } = cartela;
  return _ditas && !palavras ? { palavras: null, _ditas: ditas ?? undefined } : { palavras: ditas };
}

/**
 * Which of a card's words stay when those stay that `fica` tells. What somebody typed goes with the words beside it: with
 * either of them, since nothing tells to which it belongs.
 */
export function queFicam<D extends Pick<PalavraCronometrada, 'posta'>>(
  ditas: readonly D[],
  fica: (dita: D, i: number) => boolean,
): boolean[] {
  const ficam = ditas.map((dita, i) => (dita.posta ? undefined : fica(dita, i)));
  const dita = (fica: boolean | undefined): boolean => fica !== undefined;
  const juntoDe = (i: number) => [ficam.slice(0, i).findLast(dita), ficam.slice(i).find(dita)];
  return ficam.map((fica, i) => fica ?? !juntoDe(i).includes(false));
}

/**
 * From its first word to its end before it gave way, as `revezarLegendas` has it. An edge that a hand has moved stands
 * where the person wants it.
 */
export function inteira(cartela: Cartela): Trecho {
  const { inicio, _aparada } = cartela;
  const primeira = _aparada ? 0 : (ditasDe(cartela)[0]?.de ?? 0);
  return {
    inicio: primeira < -QUASE ? inicio + primeira : inicio,
    fim: fimInteiro(cartela),
  };
}
