// Takes one sound out: what followed it moves up, and no sentence has to wait for it any more.

import { type ClipeNaTrilha, moverPara } from '../clipes.ts';
import { duracaoNaTimeline, emComum, fimDoClipe, type Trecho, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { PONTA, QUASE } from './folgas.ts';
import { especiePorDuracao, fundosDe } from './lacos.ts';
import { levandoJunto, notarVozes } from './levar-junto.ts';
import { papelNoFilme, planosDoFilme } from './papel.ts';
import { puxar } from './puxar.ts';
import { revezarVozes } from './revezar-vozes.ts';
import { seguintesDe } from './seguintes.ts';

/**
 * Sentences that were laid to shots begin with them, or as soon as they can. Behind any other sound, what followed without a
 * gap moves up on its track:
 *
 *     film      | a     | b     | c     |          | a     | b     | c     |
 *     voices    | um    |   dois   | três  |  ->   | um    |       | três  |
 *
 * Where the sentence was said anew over it, that is what the others wait for and follow.
 */
export function tirarSom(projeto: Pick<Projeto, 'trilhas'>, lugar: ClipeNaTrilha): void {
  const { trilha, clipe } = lugar;
  const ate = seguinteAoSeu(projeto, clipe);
  const fundos = fundosDe(projeto, trilha);
  const novas = new Set(
    trilha.clipes.filter(
      (um) =>
        um !== clipe &&
        um.inicio < ate - QUASE &&
        !fundos.has(um) &&
        !fundos.has(clipe) &&
        foiDitaSobre(clipe, um),
    ),
  );
  notarVozes(projeto, novas);
  const seguintes = seguintesDe(projeto, lugar).filter((um) => !novas.has(um));
  const [seguinte] = seguintes;
  trilha.clipes = trilha.clipes.filter((um) => um !== clipe);
  // Said anew over this one, it begins in its place.
  const [nova, ...outras] = [...novas].filter((um) => um.inicio > clipe.inicio);
  if (nova && !outras.length) levandoJunto(projeto, trilha, () => moverPara(nova, clipe.inicio), false);
  const acaba = Math.max(clipe.inicio, ...[...novas].map(fimDoClipe));
  if (seguinte && papelNoFilme(projeto, { trilha, clipe: seguinte }) === 'som')
    puxar(projeto, { trilha, clipes: seguintes }, seguinte.inicio - acaba);

  const acabavam = new Map([...novas].map((um) => [um, um.inicio]));
  revezarVozes(projeto, { acabavam, desde: clipe.inicio });
}

/** When the shot begins that follows the one for which this was said: from there on, others speak for themselves. */
function seguinteAoSeu(projeto: Pick<Projeto, 'trilhas'>, voz: Clipe): number {
  const planos = planosDoFilme(projeto).map(({ clipe }) => trechoDoClipe(clipe));
  const comum = (plano: Trecho): number => emComum(plano, trechoDoClipe(voz));
  const [seu] = planos.toSorted((a, b) => comum(b) - comum(a));
  return Math.min(...planos.flatMap(({ inicio }) => (seu && inicio > seu.inicio + QUASE ? inicio : [])));
}

function foiDitaSobre(antiga: Clipe, nova: Clipe): boolean {
  return (
    emComum(trechoDoClipe(antiga), trechoDoClipe(nova)) > PONTA &&
    [antiga, nova].every((um) => especiePorDuracao(um, duracaoNaTimeline(um)) === 'voz')
  );
}
