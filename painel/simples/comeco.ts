// The first seconds of a film as a project of their own, cut as the person would cut them.

import { dividirClipeEm } from '../../comum/clipes.ts';
import { sumirComOFilme } from '../../comum/cortes.ts';
import { fimDoClipe, MENOR_TRECHO, type Projeto, type Trilha } from '../../comum/projeto.ts';
import { fimDaTrilha } from '../app/projeto.ts';

/** Changes the project that it is given. */
export function soOComeco(projeto: Projeto, segundos: number): Projeto {
  // The film doesn't end here, so it doesn't fade out either.
  if (projeto.trilhas.some((trilha) => fimDaTrilha(trilha) > segundos)) projeto.fechaEmPreto = 0;
  sumirComOFilme(projeto);
  for (const trilha of projeto.trilhas) cortarTrilha(trilha, segundos);
  return projeto;
}

function cortarTrilha(trilha: Trilha, fim: number): void {
  trilha.clipes = trilha.clipes.filter(({ inicio }) => inicio < fim - MENOR_TRECHO);
  for (const clipe of trilha.clipes) {
    if (fimDoClipe(clipe) <= fim) continue;
    dividirClipeEm(clipe, fim);
    for (const corte of Object.values(clipe._fadesCortados ?? {})) corte.segue = true;
  }
  trilha.textos = trilha.textos
    .filter(({ inicio }) => inicio < fim)
    .map((cartela) => ({ ...cartela, fim: Math.min(cartela.fim, fim) }));
}
