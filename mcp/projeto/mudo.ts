// Tells an agent that what it has done to a clip's sound isn't heard there.

import { type ClipeNaTrilha, vinculadosA } from '../../comum/clipes.ts';
import { clipeSoa } from '../../comum/ouvidos.ts';
import type { Projeto } from '../../comum/projeto.ts';

export function avisoDoMudo(projeto: Projeto, { clipe }: ClipeNaTrilha): string | undefined {
  if (!clipe.mudo) return undefined;
  const som = vinculadosA(projeto, [clipe]).find((um) => clipeSoa(um.clipe));
  return som
    ? `este clipe está mudo: o som dele é o clipe ${som.trilha.clipes.indexOf(som.clipe)} da trilha "${som.trilha.nome}" — chame de novo com trilha e clipe dele`
    : 'este clipe está mudo, e nada disso se ouve — ajustar_clipe com mudo:false devolve o som';
}
