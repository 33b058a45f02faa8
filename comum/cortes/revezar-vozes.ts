// Which voices wait for one another once some have come, changed or left.

import { type ClipeNaTrilha, moverPara } from '../clipes.ts';
import { emComum, fimDoClipe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { assentar, seguindo } from './assentar.ts';
import { PONTA, QUASE } from './folgas.ts';
import { type Coisa, coisasDoFilme, filmados, notarLacos, planosDe } from './lacos.ts';
import { levandoJunto } from './levar-junto.ts';
import { planosDoFilme } from './papel.ts';

/**
 * From this moment on, each sentence begins with its shot, or once the one before is over: also one over which a `nova` has
 * come to speak.
 */
export function revezarVozes(
  projeto: Pick<Projeto, 'trilhas'>,
  { novas, desde }: { novas: ReadonlySet<Clipe>; desde: number },
): void {
  const planos = planosDoFilme(projeto);
  const coisas = coisasDoFilme(projeto, planos);
  const ehNova = ({ clipes }: Coisa): boolean => clipes.some((um) => novas.has(um));
  const passos = assentar(coisas, seguindo(planos).destino, ehNova);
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
  const novas = new Set(clipes.filter((clipe, i) => fimDoClipe(clipe) > fins[i]!));
  revezarVozes(projeto, { novas, desde: Math.min(...clipes.map(({ inicio }) => inicio)) });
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
  const ehNova = ({ clipes }: Coisa): boolean => clipes.some((clipe) => chegaram.has(clipe));
  const passos = assentar(coisas, seguindo(planos).destino, ehNova);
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
