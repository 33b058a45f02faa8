// Keeps a track glued together when a clip changes length or leaves: what is remembered are the gaps
// between neighbours, never their places. Everything here runs inside the caller's undo step.

import { type ClipeNaTrilha, emSincronia, vinculadosA } from '../../comum/clipes.ts';
import { levandoJunto } from '../../comum/cortes.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  fimDoClipe,
  type Projeto,
  porInicio,
  type Trilha,
} from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { comOutrosVizinhos } from './crossfades.ts';

/** `folga` counts from the end of the clip before, or from 0; a negative one is an overlap. */
export type Folga = { clipe: Clipe; folga: number; duracao: number };

/** A gap or an overlap below this is two clips touching. */
const COLADO = 0.04;

/** The track's gaps, in order of start. */
export function medirFolgas({ clipes }: Trilha): Folga[] {
  let fim = 0;
  return clipes.toSorted(porInicio).map((clipe) => {
    const medida = { clipe, folga: clipe.inicio - fim, duracao: duracaoNaTimeline(clipe) };
    fim = clipe.inicio + medida.duracao;
    return medida;
  });
}

/** Lays the listed clips again, with the lengths they have now and the gaps they had. */
export function recolarComFolgas(trilha: Trilha, folgas: readonly Folga[]): void {
  // Never rounded itself: over a long track the errors would add up.
  let posicao = 0;
  for (const { clipe, folga } of folgas) {
    // 10.04 − 10 comes out a hair under 0.04.
    const colado = arredondar(Math.abs(folga), 6) < COLADO;
    posicao = Math.max(0, posicao + (colado ? 0 : folga));
    clipe.inicio = arredondar(posicao, 3);
    posicao += duracaoNaTimeline(clipe);
  }
  trilha.clipes.sort(porInicio);
}

/**
 * Runs a change of one clip's length; with ripple on, the clips after it follow. It answers the gaps that it
 * kept, which a drag passes back at its next move: measured again, they would gather rounding errors, and a
 * clip that was for a moment shorter than its overlap would have changed places with its neighbour for good.
 */
export function comRipple(trilha: Trilha, edicao: () => void, medidas?: readonly Folga[]): readonly Folga[] {
  const folgas = medidas ?? (APP.ripple ? medirFolgas(trilha) : []);
  edicao();
  recolarComFolgas(trilha, folgas);
  return folgas;
}

/**
 * The same for several clips of a track, where nobody thinks of tracks. All that is linked to a clip that moves goes along, and the films that play with
 * a separated sound keep to it, also where there are gaps between them:
 *
 *     film    | A |    | B | C |        |A|  |B| C |
 *     sound   |     A      | C |   ->   | A at 2x| C |
 */
export function comRippleDaTomada(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipes }: { trilha: Trilha; clipes: readonly Clipe[] },
  escrever: (clipe: Clipe) => void,
): void {
  const filmesDe = (som: Clipe): ClipeNaTrilha[] =>
    vinculadosA(projeto, [som]).filter(
      (ligado) => ligado.trilha.tipo === 'video' && emSincronia(ligado.clipe, som),
    );
  let sozinhos = clipes;
  if (trilha.tipo === 'audio') {
    const comSeusFilmes = (): void => {
      sozinhos = clipes.filter((clipe) => {
        const filmes = filmesDe(clipe);
        if (filmes.length) comFilmes([{ trilha, clipe }, ...filmes], escrever);
        return !filmes.length;
      });
    };
    levandoJunto(projeto, trilha, comSeusFilmes, APP.ripple);
  }
  // A step of its own: the films that were just changed then follow the sounds that these move.
  const semFilme = (): void => void comRipple(trilha, () => sozinhos.forEach(escrever));
  if (sozinhos.length) levandoJunto(projeto, trilha, semFilme, APP.ripple);
}

/** The fields that a trim has left on each clip. */
export type Aparados = ReadonlyMap<Clipe, Partial<Clipe>>;

/** The same for a trim by hand, with the clips as they were before it. */
export function apararTomada(projeto: Pick<Projeto, 'trilhas'>, trilha: Trilha, aparados: Aparados): void {
  const edicao = (): void => {
    const daqui = projeto.trilhas.filter(({ tipo }) => tipo === trilha.tipo).flatMap(({ clipes }) => clipes);
    // A film's sound goes along by itself.
    const ligados = new Set(
      vinculadosA(
        projeto,
        daqui.filter((clipe) => aparados.has(clipe)),
      ).map(({ clipe }) => clipe),
    );
    for (const uma of projeto.trilhas) {
      const seus = uma.clipes.filter((clipe) => aparados.has(clipe) && !ligados.has(clipe));
      if (seus.length)
        comRipple(uma, () => {
          for (const clipe of seus) Object.assign(clipe, aparados.get(clipe));
        });
    }
  };
  levandoJunto(projeto, trilha, edicao, APP.ripple);
}

/** The first of these clips is the sound. */
function comFilmes(juntos: readonly ClipeNaTrilha[], escrever: (clipe: Clipe) => void): void {
  const clipes = juntos.map(({ clipe }) => clipe);
  const comeco = Math.min(...clipes.map(({ inicio }) => inicio));
  const fim = Math.max(...clipes.map(fimDoClipe));
  const durava = duracaoNaTimeline(clipes[0]!);
  for (const clipe of clipes) escrever(clipe);
  const ritmo = duracaoNaTimeline(clipes[0]!) / durava;
  const agora = (t: number): number => comeco + (t - comeco) * ritmo;
  for (const trilha of new Set(juntos.map((um) => um.trilha))) {
    const ultimo = Math.max(...trilha.clipes.filter((um) => clipes.includes(um)).map(({ inicio }) => inicio));
    for (const um of trilha.clipes) {
      const { inicio } = um;
      if (clipes.includes(um) || (APP.ripple && inicio > comeco && inicio < ultimo))
        um.inicio = agora(inicio);
      else if (APP.ripple && inicio >= ultimo) um.inicio += agora(fim) - fim;
      um.inicio = arredondar(um.inicio, 3);
    }
  }
}

/** With ripple on, the gap before each clip goes with it and the gap after it stays. */
export function removerComRipple(trilha: Trilha, ...indices: number[]): void {
  const saem = new Set(indices.toSorted((a, b) => b - a).flatMap((indice) => trilha.clipes[indice] ?? []));
  comOutrosVizinhos(trilha, () => retirar(trilha, saem));
}

function retirar(trilha: Trilha, saem: ReadonlySet<Clipe>): void {
  if (!APP.ripple) {
    trilha.clipes = trilha.clipes.filter((clipe) => !saem.has(clipe));
    return;
  }
  let folgas: Folga[] | null = null;
  for (const clipe of saem) {
    folgas ??= medirFolgas(trilha);
    const lugar = folgas.findLastIndex((medida) => medida.clipe === clipe);
    folgas.splice(lugar, 1);
    // The other gaps stand as measured, unless an overlap now carries its clip past the one before.
    if (!ultrapassa(folgas[lugar], folgas[lugar - 1])) continue;
    ficarCom(trilha, folgas);
    folgas = null;
  }
  if (folgas) ficarCom(trilha, folgas);
}

function ultrapassa(seguinte: Folga | undefined, anterior: Folga | undefined): boolean {
  return seguinte !== undefined && anterior !== undefined && anterior.duracao + seguinte.folga < 0;
}

function ficarCom(trilha: Trilha, folgas: readonly Folga[]): void {
  trilha.clipes = folgas.map(({ clipe }) => clipe);
  recolarComFolgas(trilha, folgas);
}
