// Where each picture stands on its track, in whole frames. Sound is placed to the sample; a picture that
// loses part of a frame at every cut would be half a second off the lips after twenty of them.

import { FRESTA, PARTE_DA_TRANSICAO } from '../../../../comum/limites.ts';
import { numero } from '../../../../comum/numeros.ts';
import type { Clipe } from '../../../../comum/projeto/tipos.ts';
import { TRANSICOES, type Transicao } from '../../clipe/filtros.ts';
import { quadroEm } from './quadros.ts';

/** A clip with its place in the track. */
type Elo = { clipe: Clipe; indice: number };

/**
 * The clips that touch, together: only they are joined by cuts and transitions. `duracoes` stand in the
 * order of the clips. A clip that lies within a longer one doesn't end the chain.
 */
export function correntes(clipes: readonly Clipe[], duracoes: readonly number[]): Elo[][] {
  const todas: Elo[][] = [];
  let fim = Number.NEGATIVE_INFINITY;
  for (const [indice, clipe] of clipes.entries()) {
    if (clipe.inicio <= fim + FRESTA) todas.at(-1)?.push({ clipe, indice });
    else todas.push([{ clipe, indice }]);
    fim = Math.max(fim, clipe.inicio + (duracoes[indice] ?? 0));
  }
  return todas;
}

export type Pedaco = Elo & {
  /** The frame of the timeline where its picture begins, the overlap of its transition included. */
  inicio: number;
  quadros: number;
  /** Frames cut from its head; below 0, as many more that its first one stands. */
  cabeca: number;
  /** What leads into it from the piece before, over so many frames; null is a plain cut. */
  passagem: { transicao: Transicao; quadros: number } | null;
};

/**
 * The chains of a track as pictures. Where two clips overlap the earlier one stays until its end, and
 * the later one shows what it holds at that moment, as the preview does. A clip that ends behind an
 * earlier one is never seen.
 */
export function planejar(clipes: readonly Clipe[], duracoes: readonly number[], fps: number): Pedaco[][] {
  const quadro = (tempo: number): number => quadroEm(tempo, fps);
  const dura = ({ indice }: Elo): number => duracoes[indice] ?? 0;
  return correntes(clipes, duracoes)
    .map((elos) => {
      const pedacos: Pedaco[] = [];
      for (const elo of elos) {
        const inicio = quadro(elo.clipe.inicio);
        const fim = quadro(elo.clipe.inicio + dura(elo));
        const anterior = pedacos.at(-1);
        const ate = anterior ? anterior.inicio + anterior.quadros : inicio;
        if (fim <= ate) continue;
        const transicao = anterior ? transicaoDe(anterior.clipe) : null;
        const sobreposta =
          anterior && transicao
            ? Math.min(
                quadro(numero(anterior.clipe.transicaoDuracao)),
                quadro(PARTE_DA_TRANSICAO * Math.min(dura(anterior), dura(elo))),
                // A transition begins no earlier than the first picture of the chain.
                ate - pedacos[0]!.inicio,
              )
            : 0;
        const de = ate - sobreposta;
        pedacos.push({
          ...elo,
          inicio: de,
          quadros: fim - de,
          cabeca: de - inicio,
          passagem: transicao && sobreposta > 0 ? { transicao, quadros: sobreposta } : null,
        });
      }
      return pedacos;
    })
    .filter((pedacos) => pedacos.length > 0);
}

/** Null for a plain cut, and for an id that the table doesn't know. */
export function transicaoDe({ transicao }: Clipe): Transicao | null {
  const achada = Object.hasOwn(TRANSICOES, transicao) ? TRANSICOES[transicao] : undefined;
  return achada?.x ? achada : null;
}
