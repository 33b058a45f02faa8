// How a card comes and goes among the others on the screen. Captions of one place follow each other without a
// gap: one that faded would leave the picture bare at every word.

import { limitar } from '../numeros.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { comPalavrasAcesas } from './palavras.ts';

export type EmCena = {
  /** As it is drawn: it stands until the next one of its place begins. */
  cartela: Cartela;
  /** Seconds in which a card that is one text fades in at its start, and out at its end. */
  surge: number;
  some: number;
};

/** Seconds. Between cards that touch, times rounded to frames or hundredths leave a gap or an overlap of less. */
export const ENCOSTADAS = 0.05;

/**
 * `todas` are the cards that are shown, of all tracks, and `legivel` leaves of a text what can be drawn. A word of which
 * nothing is left gives its time to the one before.
 */
export function emCena(
  daTrilha: Cartela,
  todas: readonly Cartela[],
  legivel: (texto: string) => string,
): EmCena {
  const cartela = comPalavrasAcesas({
    ...daTrilha,
    texto: legivel(daTrilha.texto),
    palavras: palavrasLegiveis(daTrilha, legivel),
  });
  let seguinte = Number.POSITIVE_INFINITY;
  let segue = false;
  for (const outra of todas) {
    const depois = outra.inicio > cartela.inicio && encostam(cartela, outra);
    if (!depois && !(outra.inicio < cartela.inicio && encostam(outra, cartela))) continue;
    if (!noMesmoLugar(cartela, outra) || !legivel(outra.texto).trim()) continue;
    if (depois) seguinte = Math.min(seguinte, outra.inicio);
    else segue = true;
  }
  const continua = seguinte < Number.POSITIVE_INFINITY;
  return {
    cartela: continua ? acabandoEm(cartela, seguinte) : cartela,
    surge:
      cartela.animacao === 'surgir' && !segue ? Math.min(ENTRADA, (cartela.fim - cartela.inicio) / 3) : 0,
    some: continua ? 0 : duracaoDaSaida(cartela),
  };
}

function palavrasLegiveis({ palavras }: Cartela, legivel: (texto: string) => string): Cartela['palavras'] {
  if (!palavras) return null;
  return palavras
    .map((palavra) => ({ ...palavra, texto: legivel(palavra.texto) }))
    .filter(({ texto }) => texto.trim());
}

/** One that gave way to the next has still done so. */
function acabandoEm(cartela: Cartela, fim: number): Cartela {
  const { _cedeu } = cartela;
  return { ...cartela, fim, _cedeu: _cedeu && { ..._cedeu, fim: _cedeu.fim + fim - cartela.fim } };
}

/** Whether both stand at one place of the frame. */
export const noMesmoLugar = (a: Cartela, b: Cartela): boolean =>
  a.posicao === b.posicao && a.deslocaX === b.deslocaX && a.deslocaY === b.deslocaY;

const encostam = (antes: Cartela, depois: Cartela): boolean =>
  Math.abs(depois.inicio - antes.fim) < ENCOSTADAS;

/** Seconds. */
const ENTRADA = 0.35;
/** Seconds that the fade takes of a card that stands long enough, and what counts as such. */
const SAIDA = 0.3;
const LONGA = 0.9;
/** The fade's part of any other card. Captions of single words would otherwise be half transparent. */
const PARTE_DA_SAIDA = 0.1;

function duracaoDaSaida({ inicio, fim }: Cartela): number {
  const dura = fim - inicio;
  // Times are rounded: a card of 0.9 s may be a hair shorter.
  return dura > LONGA - 1e-6 ? SAIDA : PARTE_DA_SAIDA * dura;
}

/** How much of a card that is one text shows at the moment `t`: 0 to 1. */
export function opacidadeEm({ cartela: { inicio, fim }, surge, some }: EmCena, t: number): number {
  const parte = (segundos: number, dura: number): number => (dura > 0 ? limitar(segundos / dura, 0, 1) : 1);
  return parte(t - inicio, surge) * parte(fim - t, some);
}
