// Which voices wait for one another once some have come, changed or left.

import { type ClipeNaTrilha, moverPara } from '../clipes.ts';
import { emComum, fimDoClipe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { assentar, seguindo } from './assentar.ts';
import { PONTA, QUASE } from './folgas.ts';
import { type Coisa, coisasDoFilme, especiePorDuracao, filmados, notarLacos, planosDe } from './lacos.ts';
import { levandoJunto } from './levar-junto.ts';
import { planosDoFilme } from './papel.ts';

/** When a clip ended that has come, or got longer, since: at its beginning, if nobody heard it. */
type Acabavam = ReadonlyMap<Clipe, number>;

/**
 * From this moment on, each sentence begins with its shot, or once the one before is over: also one over which another has
 * come to speak.
 */
export function revezarVozes(
  projeto: Pick<Projeto, 'trilhas'>,
  { acabavam, desde }: { acabavam: Acabavam; desde: number },
): void {
  const planos = planosDoFilme(projeto);
  const coisas = coisasDoFilme(projeto, planos);
  const passos = assentar(coisas, seguindo(planos).destino, ouvidaAte(acabavam));
  for (const trilha of projeto.trilhas.filter(({ tipo }) => tipo === 'audio')) {
    const movem = trilha.clipes.filter((um) => passos.get(um) && um.inicio > desde - QUASE);
    if (movem.length)
      levandoJunto(projeto, trilha, () => {
        for (const um of movem) moverPara(um, um.inicio + passos.get(um)!);
      });
  }
  notarLacos(
    coisas,
    planos.map(({ clipe }) => clipe),
  );
}

/** The same for sentences that ended at `fins` before an edit: who comes behind one that ends later now waits for that. */
export function revezarMudadas(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipes }: { trilha: Trilha; clipes: readonly Clipe[] },
  fins: readonly number[],
): void {
  const doFilme = filmados(projeto);
  if (trilha.tipo !== 'audio' || clipes.some(({ caminho }) => doFilme.has(caminho))) return;
  // What was as short as an effect has waited for nobody.
  const acabavam = new Map(
    clipes.map((clipe, i) => {
      const fim = Math.min(fins[i]!, fimDoClipe(clipe));
      return [clipe, especiePorDuracao(clipe, fim - clipe.inicio) === 'efeito' ? clipe.inicio : fim];
    }),
  );
  revezarVozes(projeto, { acabavam, desde: Math.min(...clipes.map(({ inicio }) => inicio)) });
}

/**
 * Voices that have come to a film with these clips wait until those are over that speak there already. Where the clips hide
 * others, no later place is free, and the voices stay with them.
 */
export function esperarVez(projeto: Pick<Projeto, 'trilhas'>, novos: readonly ClipeNaTrilha[]): void {
  const filme = novos.find(({ trilha }) => trilha.tipo === 'video')?.trilha;
  if (!filme) return;
  const chegaram = new Set(novos.map(({ clipe }) => clipe));
  const planos = planosDe(filme);
  const coisas = coisasDoFilme(projeto, planos);
  const acabavam = new Map([...chegaram].map((clipe) => [clipe, clipe.inicio]));
  const passos = assentar(coisas, seguindo(planos).destino, ouvidaAte(acabavam));
  const vieram = novos.filter(({ trilha }) => trilha === filme).map(({ clipe }) => trechoDoClipe(clipe));
  const escondem = filme.clipes.some(
    (um) => !chegaram.has(um) && vieram.some((novo) => emComum(novo, trechoDoClipe(um)) > PONTA),
  );
  for (const { trilha, clipe } of escondem ? [] : novos) {
    const passo = passos.get(clipe);
    if (passo) levandoJunto(projeto, trilha, () => moverPara(clipe, clipe.inicio + passo), false);
  }
  notarLacos(coisas, filme.clipes);
}

function ouvidaAte(acabavam: Acabavam): (coisa: Coisa) => Trecho {
  return (coisa) => {
    const { inicio, fim, clipes } = coisa;
    if (!clipes.some((um) => acabavam.has(um))) return coisa;
    return {
      inicio,
      fim: Math.min(fim, Math.max(...clipes.map((um) => acabavam.get(um) ?? fimDoClipe(um)))),
    };
  };
}
