// What of a project becomes a piece of the draft.

import { ehLegenda } from '../../comum/cartelas.ts';
import { porInicio } from '../../comum/projeto.ts';
import { escrito } from '../../comum/registro.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../lib/filme/projeto.ts';

/** Seconds by which rounding may let two cards in a row overlap. */
const FOLGA = 0.000001;

/** For the video and audio tracks. */
export function clipesDe({ trilhas }: Projeto): Clipe[] {
  return trilhas.flatMap(({ tipo, clipes }) => (tipo === 'texto' ? [] : clipes));
}

/** For a text track; none for any other. */
export function cartelasDe({ tipo, textos }: Trilha): Cartela[] {
  return tipo === 'texto' ? textos.filter(({ texto }) => escrito(texto).trim()) : [];
}

/**
 * The cards of one text track as the tracks that they need in the draft, where no two may stand at one moment. The
 * captions stay together, and a title that stands over them goes onto a further track.
 */
export function camadasDe(trilha: Trilha): Cartela[][] {
  const camadas: Cartela[][] = [];
  const cartelas = cartelasDe(trilha);
  const titulos = cartelas.filter((cartela) => !ehLegenda(cartela));
  for (const cartela of [...cartelas.filter(ehLegenda), ...titulos]) {
    const livre = camadas.find((camada) => !camada.some((outra) => sobrepoem(outra, cartela)));
    if (livre) livre.push(cartela);
    else camadas.push([cartela]);
  }
  return camadas.map((camada) => camada.sort(porInicio));
}

function sobrepoem(a: Cartela, b: Cartela): boolean {
  return Math.min(a.fim, b.fim) - Math.max(a.inicio, b.inicio) > FOLGA;
}
