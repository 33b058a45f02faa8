// Takes one sound out: what followed it moves up, and no sentence has to wait for it any more.

import { type ClipeNaTrilha, moverPara } from '../clipes.ts';
import { duracaoNaTimeline, emComum, fimDoClipe, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto } from '../projeto/tipos.ts';
import { assentar, seguindo } from './assentar.ts';
import { PONTA, QUASE } from './folgas.ts';
import { type Coisa, coisasDoFilme, especieDoSom, notarLacos } from './lacos.ts';
import { levandoJunto, notarVozes } from './levar-junto.ts';
import { papelNoFilme, planosDoFilme } from './papel.ts';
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
  const acaba = Math.max(clipe.inicio, ...[...novas].map(fimDoClipe));
  if (seguinte && papelNoFilme(projeto, { trilha, clipe: seguinte }) === 'som')
    puxar(projeto, { trilha, clipes: seguintes }, seguinte.inicio - acaba);

  const planos = planosDoFilme(projeto);
  const coisas = coisasDoFilme(projeto, planos);
  const ehNova = ({ clipes }: Coisa): boolean => clipes.some((um) => novas.has(um));
  const passos = assentar(coisas, seguindo(planos).destino, ehNova);
  for (const uma of projeto.trilhas.filter(({ tipo }) => tipo === 'audio')) {
    const movem = uma.clipes.filter((um) => passos.get(um) && um.inicio > clipe.inicio - QUASE);
    if (movem.length)
      levandoJunto(projeto, uma, () => {
        for (const um of movem) moverPara(um, um.inicio + passos.get(um)!);
      });
  }
  notarLacos(
    coisas,
    planos.map((plano) => plano.clipe),
  );
}

function foiDitaSobre(antiga: Clipe, nova: Clipe): boolean {
  return (
    emComum(trechoDoClipe(antiga), trechoDoClipe(nova)) > PONTA &&
    especieDoSom(duracaoNaTimeline(nova)) === 'voz'
  );
}
