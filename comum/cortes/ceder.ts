// Clips of one track that come to lie over each other when a cut moves them: the earlier one gives way.

import {
  type ClipeNaTrilha,
  emSincronia,
  levarVinculado,
  rampaDoPedaco,
  trechoNoArquivo,
  vinculadosA,
} from '../clipes.ts';
import { LIMITES, PARTE_DA_TRANSICAO } from '../limites.ts';
import { arredondar } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDoClipe, MENOR_CORTE, type Trecho } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';

/** Where a clip stood, or the material of a piece of `cortado`, which ended at `fim`. */
export type Lugar = Trecho & { cortado?: Clipe };

/** Seconds that rounding may put between two clips that touch. */
const QUASE = 0.002;

/**
 *     |     a     | |  b  |          |   a  |  b  |
 *     |     a    >< b     |    ->    |  a  >< b     |
 *     |   song  |  !                 |   song ! |
 *
 * A transition keeps its length, as far as there is room. A picture that was seen over nothing but what was cut is gone;
 * of two sounds, neither is. Those in `inteiros` don't give way.
 */
export function cederAoSeguinte(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  lugares: ReadonlyMap<Clipe, Lugar>,
  inteiros: ReadonlySet<Clipe>,
): void {
  const emOrdem = trilha.clipes
    .map((clipe) => ({ clipe, ...lugares.get(clipe)! }))
    // The first piece of a clip stands for all of it.
    .filter(({ cortado }, i, todos) => !cortado || todos.findIndex((um) => um.cortado === cortado) === i)
    .map((era) => ({ ...era, inicio: era.cortado?.inicio ?? era.inicio }))
    .sort(porInicio);
  // From the last one on: each gives way to what is left of the next.
  const seguintes: typeof emOrdem = [];
  for (const era of emOrdem.reverse()) {
    const { clipe, cortado } = era;
    const acaba = fimDoClipe(clipe);
    const seguinte = seguintes.findLast(
      // One that stood inside of it goes on doing so, and an effect is heard over a song.
      (outro) => outro.fim > era.fim + QUASE && (trilha.tipo === 'video' || fimDoClipe(outro.clipe) > acaba),
    );
    const comum = Math.max(0, era.fim - (seguinte?.inicio ?? era.fim));
    const cede = !cortado && !inteiros.has(clipe);
    const cobre = cede && seguinte && acaba - seguinte.clipe.inicio > comum + QUASE;
    if (!cobre || ceder({ projeto, trilha, clipe }, seguinte.clipe, comum)) seguintes.push(era);
  }
}

/** False when nothing is left of it. `comum` are the seconds for which both were seen or heard. */
function ceder(
  { projeto, trilha, clipe }: ClipeNaTrilha & { projeto: Pick<Projeto, 'trilhas'> },
  seguinte: Clipe,
  comum: number,
): boolean {
  const sozinho = seguinte.inicio - clipe.inicio;
  // A picture takes its sound along, and no effect takes a picture.
  const ligados = trilha.tipo === 'video' ? vinculadosA(projeto, [clipe]) : [];
  if (sozinho < MENOR_CORTE) {
    if (trilha.tipo === 'audio') return true;
    const saem = new Set([clipe, ...ligados.map((um) => um.clipe).filter((um) => emSincronia(um, clipe))]);
    for (const uma of projeto.trilhas) uma.clipes = uma.clipes.filter((um) => !saem.has(um));
    return false;
  }
  const cabe = Math.min(
    comum,
    (sozinho * PARTE_DA_TRANSICAO) / (1 - PARTE_DA_TRANSICAO),
    duracaoNaTimeline(seguinte) * PARTE_DA_TRANSICAO,
  );
  const cruza = cabe >= LIMITES.clipe.transicaoDuracao.menor;
  if (cabe < comum && cruza) clipe.transicaoDuracao = arredondar(cabe, 3);
  else if (cabe < comum) clipe.transicao = 'corte';
  const antes = { ...clipe };
  acabarEm(clipe, seguinte.inicio + (cruza ? cabe : 0));
  for (const ligado of ligados)
    if (!levarVinculado(ligado.clipe, clipe, antes))
      ligado.trilha.clipes = ligado.trilha.clipes.filter((um) => um !== ligado.clipe);
  return true;
}

function acabarEm(clipe: Clipe, fim: number): void {
  if (tempoParado(clipe)) {
    clipe.congelar = arredondar(fim - clipe.inicio, 3);
    return;
  }
  const { inicio: entrada, fim: saida } = trechoNoArquivo(clipe, { inicio: clipe.inicio, fim });
  Object.assign(clipe, { entrada, saida, ...rampaDoPedaco(clipe, entrada, saida) });
}
