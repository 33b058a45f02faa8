// Replaces clips by the stretches of them that stay, with all that a cut by sound or speech takes along.

import { basename } from 'node:path';
import type { Fala } from '../../comum/cartelas.ts';
import type { ClipeNaTrilha, ComSom } from '../../comum/clipes.ts';
import { assentarTransicoes, type CorteDoFilme, cortarVariosNoFilme } from '../../comum/cortes.ts';
import { arredondar } from '../../comum/numeros.ts';
import type { Clipe, Projeto, Trecho } from '../../comum/projeto.ts';
import { CORTE_SECO, porPassagem, temTransicao } from '../../comum/transicoes.ts';
import { exigirDestrancada } from './achar.ts';
import { avisos, comLegendasSoltas, conferirFimDasCartelas } from './cartelas.ts';
import { clipeSeguinte } from './deslocar.ts';
import { renovarIdComLegendas } from './legendas.ts';
import { dur } from './medidas.ts';
import { silencioNaEmenda } from './silencio.ts';
import { notarTrancados } from './trancados.ts';

/** An answer names no more clips than this. */
const NOMEADOS = 5;

/** A clip, and what stays of it, in seconds of its file. The captions lose the words that were struck in its `fala`. */
export type CorteDoClipe = ClipeNaTrilha & { trechos: readonly Trecho[]; fala?: Fala | undefined };

/** The same in a tool: the transition from the clip before would else have nothing left to blend. */
export async function substituirEAssentar(
  projeto: Projeto,
  cortes: readonly CorteDoClipe[],
  comSom: ComSom,
): Promise<ReturnType<typeof substituirPorTrechos>> {
  const cortados = new Set(cortes.map(({ clipe }) => clipe));
  const anteriores = cortes.flatMap(({ trilha, clipe }) => {
    const anterior = trilha.clipes.find((um) => clipeSeguinte(trilha, um) === clipe);
    return anterior && !cortados.has(anterior) && temTransicao(anterior) ? { trilha, anterior } : [];
  });
  const trocados = substituirPorTrechos(projeto, cortes, comSom);
  for (const { trilha, anterior } of anteriores) {
    const silencioDe = await silencioNaEmenda(projeto, trilha, anterior);
    if (silencioDe) assentarTransicoes(projeto, trilha, silencioDe);
  }
  return trocados;
}

/** Refuses a cut that would leave nothing of all these clips. */
export function exigirTrechos(cortes: readonly CorteDoClipe[]): void {
  if (!cortes.some(({ trechos }) => trechos.length)) throw new Error('não sobrou nenhum trecho com som');
}

/**
 * One of which no stretch stays goes whole. The next clip then starts where the last piece ends, whether it overlapped the
 * old clip or left an empty gap. By `comSom`, what was recorded with the clip is cut along.
 */
export function substituirPorTrechos(projeto: Projeto, cortes: readonly CorteDoClipe[], comSom?: ComSom) {
  // The person may have locked it while the sound was measured.
  for (const { trilha } of cortes) exigirDestrancada(trilha);
  const contarTrancados = notarTrancados(projeto);
  const duravam = somar(cortes.map(({ clipe }) => clipe));
  const feitos = comLegendasSoltas(projeto, () =>
    cortarVariosNoFilme(
      projeto,
      cortes.map((corte) => ({ ...corte, comSom, emendar: true })),
    ),
  );
  const mudaram = [
    ...cortes.map(({ clipe }) => clipe),
    ...feitos.flatMap(({ lugaresAntigos }) => [...lugaresAntigos.keys()]),
  ];
  const trancado = contarTrancados(mudaram);
  const pedacos = feitos.flatMap((corte) => corte.pedacos);
  for (const pedaco of pedacos) porPassagem(pedaco, CORTE_SECO);
  renovarIdComLegendas(
    projeto,
    pedacos.filter(({ id }) => id),
  );
  return {
    pedacos: pedacos.length,
    encurtou: arredondar(duravam - somar(pedacos), 2),
    aviso: avisos(conferirFimDasCartelas(projeto), trancado, avisoDosQueAtravessam(feitos)),
  };
}

function somar(clipes: readonly Clipe[]): number {
  return clipes.reduce((soma, clipe) => soma + dur(clipe), 0);
}

/** A second camera would show another moment than the voice. */
function avisoDosQueAtravessam(feitos: readonly CorteDoFilme[]): string | undefined {
  const atrasos = new Map<Clipe, number>();
  for (const [clipe, atraso] of feitos.flatMap(({ atravessam }) => [...atravessam]))
    atrasos.set(clipe, (atrasos.get(clipe) ?? 0) + atraso);
  if (!atrasos.size) return undefined;
  const nomes = [...atrasos].map(([{ caminho }, atraso]) => `"${basename(caminho)}" ${atraso.toFixed(2)} s`);
  const lista = [
    ...nomes.slice(0, NOMEADOS),
    ...(nomes.length > NOMEADOS ? [`e mais ${nomes.length - NOMEADOS}`] : []),
  ];
  return `${nomes.length} clipe(s) de outras trilhas passam por cima do corte e seguem inteiros. Atrás dele estão atrasados: ${lista.join('; ')}. Se mostram a mesma cena, divida-os ali com cortar_clipe e some esse tempo à entrada do resto`;
}
