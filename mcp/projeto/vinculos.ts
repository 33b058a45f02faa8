// A film and its separated sound, which the editor links: what an agent does to one reaches the other.

import { dividirClipeEm, type Grupos, novosGrupos, podeDividir, rampaDoPedaco } from '../../comum/divisao.ts';
import { arredondar } from '../../comum/numeros.ts';
import {
  type Clipe,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  type Projeto,
  porInicio,
  tempoParado,
} from '../../comum/projeto.ts';
import { trechoNaTimeline } from '../../comum/trechos.ts';
import { vinculadosA } from '../../comum/vinculos.ts';
import type { ClipeNaTrilha } from './achar.ts';

/** Seconds by which picture and sound may be apart and still run together. */
const EM_SINCRONIA = 0.01;

/**
 * The editor's blade divides a film's picture alone, and its second half is linked to nothing. Where that half still
 * plays over its own sound, the sound is divided too: else a tool that takes one piece would take the voice of both.
 */
export function repartirSom(projeto: Projeto): void {
  const filmes = projeto.trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
  for (const filme of filmes.filter(({ mudo, grupo }) => mudo && !grupo).sort(porInicio)) {
    const som = vinculadosA(projeto, filmes).find(
      ({ clipe }) => podeDividir(clipe, filme.inicio) && emSincronia(clipe, filme),
    );
    if (som) filme.grupo = dividirNaTrilha(som, filme.inicio, novosGrupos(projeto)).grupo!;
  }
}

/** Divides a clip at this second of the timeline, and the clips linked to it. Answers its second half. */
export function dividirComVinculados(projeto: Projeto, alvo: ClipeNaTrilha, em: number): Clipe {
  const grupos = novosGrupos(projeto);
  const juntos = vinculadosA(projeto, [alvo.clipe]).filter(({ clipe }) => podeDividir(clipe, em));
  for (const junto of juntos) dividirNaTrilha(junto, em, grupos);
  return dividirNaTrilha(alvo, em, grupos);
}

/** Moves and trims the clips linked to one that has changed from what it was in `antes`. Its speed goes to those in step. */
export function levarVinculados(projeto: Projeto, clipe: Clipe, antes: Clipe): void {
  for (const { clipe: junto } of vinculadosA(projeto, [clipe])) {
    if (emSincronia(antes, junto) && !tempoParado(clipe)) aparar(junto, clipe, antes);
    else junto.inicio = Math.max(0, arredondar(junto.inicio + clipe.inicio - antes.inicio, 3));
  }
}

/** The separated sound of a film; none for a clip that is sound itself. */
export function somSeparadoDe(projeto: Projeto, { trilha, clipe }: ClipeNaTrilha): ClipeNaTrilha[] {
  if (trilha.tipo !== 'video') return [];
  return vinculadosA(projeto, [clipe]).filter((junto) => junto.trilha.tipo === 'audio');
}

/** Whether the second clip plays a part of the first one's file just when the first one does, or would. */
function emSincronia(clipe: Clipe, outro: Clipe): boolean {
  if (outro.caminho !== clipe.caminho || outro.reverso !== clipe.reverso) return false;
  if (tempoParado(clipe) || tempoParado(outro)) return false;
  const lugar = trechoNaTimeline(clipe, { inicio: outro.entrada, fim: fimNoArquivo(outro) });
  const desvios = [lugar.inicio - outro.inicio, lugar.fim - fimDoClipe(outro)];
  return desvios.every((desvio) => Math.abs(desvio) < EM_SINCRONIA);
}

function dividirNaTrilha({ trilha, clipe }: ClipeNaTrilha, em: number, grupos: Grupos): Clipe {
  const segundo = dividirClipeEm(clipe, em, grupos);
  trilha.clipes.splice(trilha.clipes.indexOf(clipe) + 1, 0, segundo);
  return segundo;
}

/** A sound may begin before its film or end after it, and goes on doing so by as much. */
function aparar(som: Clipe, filme: Clipe, antes: Clipe): void {
  const entrada = Math.max(0, som.entrada + filme.entrada - antes.entrada);
  const passo = fimNoArquivo(filme) - fimNoArquivo(antes);
  const saida = passo ? Math.max(entrada + MENOR_TRECHO, fimNoArquivo(som) + passo) : som.saida;
  Object.assign(som, { entrada, saida, ...rampaDoPedaco(filme, entrada, saida) });
  const lugar = trechoNaTimeline(filme, { inicio: entrada, fim: fimNoArquivo(som) });
  som.inicio = Math.max(0, arredondar(lugar.inicio, 3));
}
