// Tells an agent that what it has done to a clip's sound isn't heard there.

import { type ClipeNaTrilha, vinculadosA } from '../../comum/clipes.ts';
import { arredondar } from '../../comum/numeros.ts';
import { clipeSoa } from '../../comum/ouvidos.ts';
import { duracaoDoFilme, type Projeto, tempoNoArquivo } from '../../comum/projeto.ts';
import { fimDe } from './medidas.ts';

/** Seconds of a fade that nobody misses. */
const IMPERCEPTIVEL = 0.05;

export function avisoDoMudo(projeto: Projeto, { clipe }: ClipeNaTrilha): string | undefined {
  if (!clipe.mudo) return undefined;
  const som = vinculadosA(projeto, [clipe]).find((um) => clipeSoa(um.clipe));
  return som
    ? `este clipe está mudo: o som dele é o clipe ${som.trilha.clipes.indexOf(som.clipe)} da trilha "${som.trilha.nome}" — chame de novo com trilha e clipe dele`
    : 'este clipe está mudo, e nada disso se ouve — ajustar_clipe com mudo:false devolve o som';
}

/** A song that outlasts the film stops with it, long before its own end. */
export function avisoDoFadeDepoisDoFim(projeto: Projeto, { clipe }: ClipeNaTrilha): string | undefined {
  const fim = duracaoDoFilme(projeto);
  if (fimDe(clipe) < fim + IMPERCEPTIVEL || clipe.inicio >= fim) return undefined;
  const saida = arredondar(tempoNoArquivo(clipe, fim - clipe.inicio), 2);
  return `o filme acaba em ${fim.toFixed(2)} s, antes deste som, e o fade do fim não se ouve — passe também saida:${saida}`;
}
