// Takes one sound out: what followed it moves up, and no sentence has to wait for it any more.

import { type ClipeNaTrilha, moverPara } from '../clipes.ts';
import { duracaoNaTimeline, emComum, fimDoClipe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { PONTA } from './folgas.ts';
import { especieDoSom } from './lacos.ts';
import { levandoJunto, notarVozes, revezarVozes } from './levar-junto.ts';
import { papelNoFilme } from './papel.ts';
import { puxar } from './puxar.ts';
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
  const novas = new Set(trilha.clipes.filter((um) => um !== clipe && foiDitaSobre(clipe, um)));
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

  revezarVozes(projeto, { novas, desde: clipe.inicio });
}

function foiDitaSobre(antiga: Clipe, nova: Clipe): boolean {
  return (
    emComum(trechoDoClipe(antiga), trechoDoClipe(nova)) > PONTA &&
    especieDoSom(duracaoNaTimeline(nova)) === 'voz'
  );
}
