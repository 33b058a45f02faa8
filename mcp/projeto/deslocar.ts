// How an agent's change of a clip's times moves what follows on its track. What goes along with the clips is decided in
// comum/tomada.ts.

import { arredondar } from '../../comum/numeros.ts';
import {
  CLIPE_PADRAO,
  type Clipe,
  PARTE_DA_TRANSICAO,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../comum/projeto.ts';
import { comTomadaInteira } from '../../comum/tomada.ts';
import { FOLGA } from './cartelas.ts';
import { dur, fimDe } from './medidas.ts';

/** Runs a change of the track's times. Counts the clips and cards that moved, and warns of captions that went. */
export function mudarTempos(
  projeto: Projeto,
  trilha: Trilha,
  edicao: () => void,
): { moveu: number; aviso: string | undefined } {
  const cartelas = projeto.trilhas.flatMap(({ textos }) => textos);
  const itens = [...projeto.trilhas.flatMap(({ clipes }) => clipes), ...cartelas];
  const antes = itens.map(({ inicio }) => inicio);
  // Every save lets captions take turns, in a way that a later one can take back.
  comTomadaInteira(projeto, trilha, edicao, { revezam: false });
  const sairam = cartelas.length - projeto.trilhas.flatMap(({ textos }) => textos).length;
  return {
    moveu: itens.filter(({ inicio }, i) => inicio !== antes[i]).length,
    aviso: sairam ? `${sairam} cartela(s) de legenda da fala cortada saíram junto` : undefined,
  };
}

/** Moves the track's clips that start at `aPartirDe` or later, and all that goes along. Counts what moved. */
export function deslocarSeguintes(
  projeto: Projeto,
  trilha: Trilha,
  aPartirDe: number,
  delta: number,
  excecao?: Clipe,
): number {
  if (Math.abs(delta) < FOLGA) return 0;
  return mudarTempos(projeto, trilha, () => deslocarClipes(trilha, aPartirDe, delta, excecao)).moveu;
}

/** The clips alone, for a change that `mudarTempos` runs. */
export function deslocarClipes({ clipes }: Trilha, aPartirDe: number, delta: number, excecao?: Clipe): void {
  for (const clipe of clipes)
    if (clipe !== excecao && clipe.inicio >= aPartirDe - FOLGA)
      clipe.inicio = Math.max(0, arredondar(clipe.inicio + delta, 3));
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
