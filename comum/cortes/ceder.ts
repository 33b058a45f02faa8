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
import { duracaoNaTimeline, fimDoClipe, fimNoArquivo, MENOR_CORTE, type Trecho } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { QUASE } from './folgas.ts';

/** Where a clip stood, or the material of a piece of `cortado`, which ended at `fim`. */
export type Posto = Trecho & { cortado?: Clipe };

type NaTrilha = ClipeNaTrilha & { projeto: Pick<Projeto, 'trilhas'> };

/**
 *     |     a     | |  b  |          |   a  |  b  |
 *     |     a    >< b     |    ->    |  a  >< b     |
 *
 * A transition keeps its length, as far as there is room. A picture that was seen over nothing but what was cut is gone;
 * of two sounds, neither is, but for two pieces of one. Those in `inteiros` don't give way. With `volta`, what is under the
 * film may come back: such a picture lies behind the next one until then.
 */
export function cederAoSeguinte(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  lugares: ReadonlyMap<Clipe, Posto>,
  { inteiros, volta }: { inteiros: ReadonlySet<Clipe>; volta: boolean },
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
    const cede = !cortado && !inteiros.has(clipe);
    if (clipe._cedeu && cede) devolverFim({ projeto, trilha, clipe });
    const acaba = fimDoClipe(clipe);
    const seguinte = seguintes.findLast(
      // One that stood inside of it goes on doing so, and an effect is heard over a song.
      (outro) => outro.fim > era.fim + QUASE && (trilha.tipo === 'video' || fimDoClipe(outro.clipe) > acaba),
    );
    const comum = Math.max(0, era.fim - (seguinte?.inicio ?? era.fim));
    const cobre = cede && seguinte && acaba - seguinte.clipe.inicio > comum + QUASE;
    if (!cobre || ceder({ projeto, trilha, clipe, volta }, seguinte.clipe, comum)) seguintes.push(era);
  }
}

/** Whether the clip still ends where it gave way to the next one, and nobody has trimmed or divided it since. */
export function cedeu(clipe: Clipe): boolean {
  return clipe._cedeu !== undefined && clipe._cedeu.agora === clipe[campoDoFim(clipe)];
}

/** Where the clip ended before it gave way: a second of its file, or the length of a still. */
export function fimInteiro(clipe: Clipe): number {
  const antes = cedeu(clipe) ? clipe._cedeu!.antes : undefined;
  if (tempoParado(clipe)) return tempoParado({ ...clipe, ...(antes !== undefined && { congelar: antes }) });
  return antes ?? clipe[campoDoFim(clipe)] ?? fimNoArquivo(clipe);
}

/** A clip that had given way to the next one is whole again, and may have to give way anew. */
function devolverFim({ projeto, trilha, clipe }: NaTrilha): void {
  const inteiro = cedeu(clipe) && clipe._cedeu?.antes;
  delete clipe._cedeu;
  if (typeof inteiro !== 'number') return;
  const antes = { ...clipe };
  porFim(clipe, inteiro);
  levarLigados({ projeto, trilha, clipe }, antes);
}

/** False when nothing is left of it. `comum` are the seconds for which both were seen or heard. */
function ceder({ volta, ...lugar }: NaTrilha & { volta: boolean }, seguinte: Clipe, comum: number): boolean {
  const { projeto, trilha, clipe } = lugar;
  const antes = { ...clipe };
  const sozinho = seguinte.inicio - clipe.inicio;
  if (sozinho < MENOR_CORTE) {
    const deAudio = trilha.tipo === 'audio';
    if (deAudio && clipe.caminho !== seguinte.caminho) return true;
    if (volta && !deAudio) {
      trilha.clipes = [...trilha.clipes.filter((um) => um !== clipe), clipe];
      if (sozinho > 0) clipe.inicio = seguinte.inicio;
      levarLigados(lugar, antes);
      return true;
    }
    const ligados = ligadosA(lugar).map((um) => um.clipe);
    const saem = new Set([clipe, ...ligados.filter((um) => emSincronia(um, clipe))]);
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
  acabarEm(clipe, Math.min(fimDoClipe(clipe), seguinte.inicio + (cruza ? cabe : 0)));
  levarLigados(lugar, antes);
  return true;
}

/** A picture takes its sound along, and no effect takes a picture. */
function ligadosA({ projeto, trilha, clipe }: NaTrilha): ClipeNaTrilha[] {
  return trilha.tipo === 'video' ? vinculadosA(projeto, [clipe]) : [];
}

export function levarLigados(lugar: NaTrilha, antes: Clipe): void {
  for (const ligado of ligadosA(lugar))
    if (!levarVinculado(ligado.clipe, lugar.clipe, antes))
      ligado.trilha.clipes = ligado.trilha.clipes.filter((um) => um !== ligado.clipe);
}

export function acabarEm(clipe: Clipe, fim: number): void {
  const antes = clipe[campoDoFim(clipe)] ?? fimNoArquivo(clipe);
  const { inicio: entrada, fim: saida } = trechoNoArquivo(clipe, { inicio: clipe.inicio, fim });
  const agora = tempoParado(clipe) ? arredondar(fim - clipe.inicio, 3) : clipe.reverso ? entrada : saida;
  porFim(clipe, agora);
  clipe._cedeu = { agora, antes };
}

/** The field that says where the clip ends. */
function campoDoFim(clipe: Clipe): 'congelar' | 'entrada' | 'saida' {
  if (tempoParado(clipe)) return 'congelar';
  return clipe.reverso ? 'entrada' : 'saida';
}

export function porFim(clipe: Clipe, fim: number, campo = campoDoFim(clipe)): void {
  if (campo === 'congelar') clipe.congelar = fim;
  else {
    const { entrada, saida } = campo === 'entrada' ? { ...clipe, entrada: fim } : { ...clipe, saida: fim };
    Object.assign(clipe, { entrada, saida, ...rampaDoPedaco(clipe, entrada, saida) });
  }
}
