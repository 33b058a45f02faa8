// Which clips close up behind a clip that gets shorter or longer.

import { andamJuntos, type ClipeNaTrilha, levarVinculado, vinculadosA } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { temTransicao } from '../transicoes.ts';
import { coisasDoFilme, filmados, fundosDe } from './lacos.ts';
import { levandoJunto } from './levar-junto.ts';
import { papelNoFilme, planosDoFilme } from './papel.ts';
import { revezarMudadas } from './revezar-vozes.ts';

/** Seconds. Rounding moves clips by less. */
const QUASE = 0.001;

/**
 * On its own track: behind a film that ended at `fim`, all; behind a sound, what goes on without a gap; behind a picture
 * that lies over the film, nothing. Behind the separated sound of a film, that is what follows the film, too.
 */
export function seguintesDe(
  projeto: Pick<Projeto, 'trilhas'>,
  lugar: ClipeNaTrilha,
  fim = fimDoClipe(lugar.clipe),
): Clipe[] {
  return papelNoFilme(projeto, lugar) === 'imagem' ? [] : seguidosDe(projeto, lugar, fim);
}

/** The same for a clip that moves: what follows a picture without a gap goes along, or the film would show for a moment. */
export function seguidosDe(
  projeto: Pick<Projeto, 'trilhas'>,
  lugar: ClipeNaTrilha,
  fim = fimDoClipe(lugar.clipe),
): Clipe[] {
  const seguintes = naTrilha(lugar, fim);
  const papel = papelNoFilme(projeto, lugar);
  if (papel === 'imagem') return semVao(seguintes, fim);
  if (papel === 'som') return seguintesDoSom(projeto, { ...lugar, fim }, seguintes);
  const presos = gruposTrancados(projeto);
  const seguem = seguintes.filter(({ grupo }) => !grupo || !presos.has(grupo));
  const filme = filmesDe(projeto, lugar).at(-1);
  return filme ? [...seguem, ...naTrilha(filme, fimDoClipe(filme.clipe))] : seguem;
}

/** A sound stays with its picture where that can't go along. */
export function gruposTrancados({ trilhas }: Pick<Projeto, 'trilhas'>): ReadonlySet<string> {
  const trancadas = trilhas.filter(({ tipo, trancada }) => tipo === 'video' && trancada);
  return new Set(trancadas.flatMap(({ clipes }) => clipes.flatMap(({ grupo }) => grupo ?? [])));
}

/** By how many seconds the film is longer since this clip, which was as in `antes`, has changed. */
export function alongou(projeto: Pick<Projeto, 'trilhas'>, lugar: ClipeNaTrilha, antes: Clipe): number {
  const filmes = filmesDe(projeto, lugar).flatMap(({ clipe }) => (andamJuntos(antes, clipe) ? clipe : []));
  const depois = filmes.map((filme) => {
    const copia = { ...filme };
    levarVinculado(copia, lugar.clipe, antes);
    return copia;
  });
  return filmes.length
    ? extensao(depois) - extensao(filmes)
    : duracaoNaTimeline(lugar.clipe) - duracaoNaTimeline(antes);
}

function extensao(clipes: readonly Clipe[]): number {
  return Math.max(...clipes.map(fimDoClipe)) - Math.min(...clipes.map(({ inicio }) => inicio));
}

/** Those of a separated sound: the editor's blade may have divided the film alone. */
function filmesDe(projeto: Pick<Projeto, 'trilhas'>, { trilha, clipe }: ClipeNaTrilha): ClipeNaTrilha[] {
  if (trilha.tipo !== 'audio') return [];
  return vinculadosA(projeto, [clipe]).filter((ligado) => ligado.trilha.tipo === 'video');
}

/** A clip that overlaps this one by a transition follows it, too. */
function naTrilha({ trilha, clipe }: ClipeNaTrilha, fim: number): Clipe[] {
  const depois = trilha.clipes.flatMap(({ inicio }) => (inicio > clipe.inicio + QUASE ? inicio : []));
  const desde = Math.min(fim, ...depois) - QUASE;
  return trilha.clipes.filter((um) => um !== clipe && um.inicio >= desde);
}

/**
 * What begins before a sound ends is heard over it, unless the two cross. The separated sound of a film stays with that, and a
 * voice that was laid to a shot of its own moves up to no other one.
 */
function seguintesDoSom(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe, fim }: ClipeNaTrilha & { fim: number },
  seguintes: readonly Clipe[],
): Clipe[] {
  const doFilme = filmados(projeto);
  const fundos = fundosDe(projeto, trilha);
  const planoDe = new Map(
    coisasDoFilme(projeto, planosDoFilme(projeto)).flatMap(({ som, clipes, donos: [{ lugar }] }) =>
      som === 'voz' && lugar?.seu ? clipes.map((um) => [um, lugar.plano.clipe]) : [],
    ),
  );
  const desde = fim - (temTransicao(clipe) ? clipe.transicaoDuracao : 0) - FRESTA;
  const seguem = seguintes.filter(
    (um) =>
      um.inicio > desde &&
      !doFilme.has(um.caminho) &&
      // The pieces of a song follow one another alone.
      (!fundos.has(um) || fundos.has(clipe)) &&
      (!planoDe.has(um) || planoDe.get(um) === planoDe.get(clipe)),
  );
  return semVao(seguem, fim, fundos);
}

/** What begins behind a song of `fundos` alone is heard over that. */
function semVao(clipes: Clipe[], desde: number, fundos: ReadonlySet<Clipe> = new Set()): Clipe[] {
  let fim = desde;
  const vao = clipes.sort(porInicio).findIndex((clipe) => {
    if (clipe.inicio > fim + FRESTA) return true;
    if (!fundos.has(clipe)) fim = Math.max(fim, fimDoClipe(clipe));
    return false;
  });
  return vao < 0 ? clipes : clipes.slice(0, vao);
}

/**
 * Changes the length of clips of one track, with all that goes along; without `fecha`, what follows stays. Where the film
 * closes up, a clip that loses its head goes on beginning where it did:
 *
 *     |   A   | B |   ->   | A | B |
 */
export function mudarDuracoes(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipes }: { trilha: Trilha; clipes: readonly Clipe[] },
  escrever: (clipe: Clipe) => void,
  fecha = true,
): void {
  const edicao = (): void => {
    const eram = clipes.map((clipe) => ({
      clipe,
      antes: { ...clipe },
      fecham: fecha && papelNoFilme(projeto, { trilha, clipe }) !== 'imagem',
      seguintes: fecha ? seguintesDe(projeto, { trilha, clipe }) : [],
    }));
    const passos = new Map<Clipe, number>();
    for (const { clipe, antes, fecham, seguintes } of eram) {
      escrever(clipe);
      if (fecham) clipe.inicio = antes.inicio;
      const passo = alongou(projeto, { trilha, clipe }, antes);
      for (const um of seguintes) passos.set(um, (passos.get(um) ?? 0) + passo);
    }
    for (const [clipe, passo] of passos) clipe.inicio = arredondar(Math.max(0, clipe.inicio + passo), 3);
  };
  const fins = clipes.map(fimDoClipe);
  levandoJunto(projeto, trilha, edicao, fecha);
  if (fecha) revezarMudadas(projeto, { trilha, clipes }, fins);
}
