// Ripple: when a clip moves or changes its length, what follows it moves along, with the cards over it.

import { arredondar } from '../../comum/numeros.ts';
import {
  CLIPE_PADRAO,
  type Clipe,
  PARTE_DA_TRANSICAO,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../comum/projeto.ts';
import { FOLGA, trilhasDeTexto } from './cartelas.ts';
import { dur, fimDe } from './medidas.ts';

/** Moves the track's clips, and the cards of every text track, that start at `aPartirDe` or later. Counts them. */
export function deslocarSeguintes(
  projeto: Projeto,
  trilha: Trilha,
  aPartirDe: number,
  delta: number,
  excecao?: Clipe,
): number {
  if (Math.abs(delta) < FOLGA) return 0;
  const segue = ({ inicio }: { inicio: number }): boolean => inicio >= aPartirDe - FOLGA;
  const movido = (tempo: number): number => arredondar(tempo + delta, 3);
  const clipes = trilha.clipes.filter((clipe) => clipe !== excecao && segue(clipe));
  const cartelas = trilhasDeTexto(projeto).flatMap(({ textos }) => textos.filter(segue));
  for (const item of [...clipes, ...cartelas]) item.inicio = movido(item.inicio);
  for (const cartela of cartelas) {
    cartela.fim = movido(cartela.fim);
    // Left behind, it would stretch a card that moved back by as much.
    if (typeof cartela.fimOriginal === 'number') cartela.fimOriginal = movido(cartela.fimOriginal);
  }
  return clipes.length + cartelas.length;
}

/** Fits the next clip to this one's transition, which pulls or pushes it; a cut only pushes. Counts what moved. */
export function acomodarTransicao(projeto: Projeto, trilha: Trilha, clipe: Clipe): number {
  const seguinte = clipeSeguinte(trilha, clipe);
  if (!seguinte) return 0;
  const comum = sobreposicao(clipe, seguinte);
  const delta = arredondar(fimDe(clipe) - comum, 3) - seguinte.inicio;
  if (!comum && delta <= FOLGA) return 0;
  return deslocarSeguintes(projeto, trilha, seguinte.inicio, delta, clipe);
}

/** Where what follows a clip that ends at `fim` begins. A clip that overlaps it by a transition is part of that. */
export function pontoSeguinte(trilha: Trilha, clipe: Clipe, fim: number): number {
  return Math.min(fim, clipeSeguinte(trilha, clipe)?.inicio ?? fim);
}

export function clipeSeguinte({ clipes }: Trilha, clipe: Clipe): Clipe | undefined {
  return clipes.filter(({ inicio }) => inicio > clipe.inicio + FOLGA).sort(porInicio)[0];
}

/** The seconds that two neighbours share under the first one's transition; 0 for a cut. */
export function sobreposicao(clipe: Clipe, seguinte: Clipe): number {
  if (!clipe.transicao || clipe.transicao === 'corte') return 0;
  const pedida = clipe.transicaoDuracao || CLIPE_PADRAO.transicaoDuracao;
  return Math.min(pedida, PARTE_DA_TRANSICAO * Math.min(dur(clipe), dur(seguinte)));
}
