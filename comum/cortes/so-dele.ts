// What the film shows of one of its clips alone, and on which tracks something may lie over that.

import { type ClipeNaTrilha, vaosEntre } from '../clipes.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDoClipe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { QUASE } from './folgas.ts';
import { papelNoFilme } from './papel.ts';

type Filme = Pick<Projeto, 'trilhas'>;

/** What a film shows alone, without the transitions beside it. */
export function vaoDe(projeto: Filme, filme: ClipeNaTrilha): Trecho {
  const { inicio, fim } = ateOSeguinte(projeto, filme);
  return { inicio: Math.max(inicio, ...vizinhosDe(filme.trilha, filme.clipe).antes.map(fimDoClipe)), fim };
}

/** The same with the transition at its beginning. */
export function ateOSeguinte(projeto: Filme, filme: ClipeNaTrilha): Trecho {
  const { inicio, fim } = soDele(projeto, filme);
  const { depois } = vizinhosDe(filme.trilha, filme.clipe);
  return { inicio, fim: Math.max(inicio, Math.min(fim, ...depois.map((um) => um.inicio))) };
}

/**
 * The film may go on from one track to another before the one there is over:
 *
 *     | a      |
 *          | b      |        b alone:  ...|    |
 */
export function soDele(projeto: Filme, { trilha, clipe }: ClipeNaTrilha): Trecho {
  const lugar = trechoDoClipe(clipe);
  const juntos = filmesNoutras(projeto, trilha, (um) => emComum(trechoDoClipe(um), lugar) > QUASE)
    .map(trechoDoClipe)
    .sort(porInicio);
  let { inicio, fim } = lugar;
  for (const um of juntos) if (um.inicio < inicio + QUASE) inicio = Math.min(fim, Math.max(inicio, um.fim));
  for (const um of juntos.reverse())
    if (um.fim > fim - QUASE) fim = Math.max(inicio, Math.min(fim, um.inicio));
  return { inicio, fim };
}

/** One that was put among the clips of a film, over them or under them, leaves no gap: they are seen again. */
export function fazOFilme(projeto: Filme, { trilha, clipe }: ClipeNaTrilha): boolean {
  const lugar = trechoDoClipe(clipe);
  const outros = trilha.clipes.filter((um) => um !== clipe).map(trechoDoClipe);
  const vaos = vaosEntre(outros.sort(porInicio), lugar.inicio, lugar.fim);
  return vaos.length > 0 && papelNoFilme(projeto, { trilha, clipe }) === 'filme';
}

/** The clips of the film that lie on other tracks. `quais` comes first: to tell what a clip is takes longer. */
export function filmesNoutras(projeto: Filme, trilha: Trilha, quais: (clipe: Clipe) => boolean): Clipe[] {
  return projeto.trilhas
    .filter((uma) => uma !== trilha && uma.tipo === 'video')
    .flatMap((uma) => uma.clipes.filter(quais).map((clipe) => ({ trilha: uma, clipe })))
    .filter((um) => papelNoFilme(projeto, um) === 'filme')
    .map(({ clipe }) => clipe);
}

export function vizinhosDe({ clipes }: Trilha, clipe: Clipe): Record<'antes' | 'depois', Clipe[]> {
  const antes = clipes.filter((um) => um.inicio < clipe.inicio && fimDoClipe(um) < fimDoClipe(clipe));
  const depois = clipes.filter((um) => um.inicio > clipe.inicio && fimDoClipe(um) > fimDoClipe(clipe));
  return { antes, depois };
}

export function ehImagem({ trilha }: ClipeNaTrilha): boolean {
  return trilha.tipo === 'video';
}
