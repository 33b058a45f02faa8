// Divides the cards of a track among films of a few cards each.

import type { Caixa } from '../../letras/legenda-animada.ts';

/** Frames of the film: the first that shows the card, and the first that no longer does. */
export type Tempo = { de: number; ate: number };

export type Janela<Carta> = Tempo & { cartas: Carta[] };

/** Each card is laid over every frame of its window; each window is a run of ffmpeg. */
const CARTAS_POR_JANELA = 4;

/**
 * The windows in the order of time, each with all cards that show in it, in the order of the track. One
 * that isn't followed at once ends with an empty frame, which stands until the next begins.
 */
export function dividir<Carta extends Tempo>(cartas: readonly Carta[]): Janela<Carta>[] {
  const inicios = cartas.map(({ de }) => de).sort((a, b) => a - b);
  const cortes = [...new Set(inicios.filter((_, i) => i % CARTAS_POR_JANELA === 0))];
  return cortes.map((de, i) => {
    const proximo = cortes[i + 1] ?? Number.POSITIVE_INFINITY;
    const dentro = cartas.filter((carta) => carta.de < proximo && carta.ate > de);
    const fim = Math.max(...dentro.map(({ ate }) => ate));
    return { de, ate: Math.min(proximo, fim + 1), cartas: dentro };
  });
}

/** The smallest box around all of them. */
export function reunir(caixas: readonly Caixa[]): Caixa {
  const x = Math.min(...caixas.map((caixa) => caixa.x));
  const y = Math.min(...caixas.map((caixa) => caixa.y));
  return {
    x,
    y,
    L: Math.max(...caixas.map((caixa) => caixa.x + caixa.L)) - x,
    A: Math.max(...caixas.map((caixa) => caixa.y + caixa.A)) - y,
  };
}
