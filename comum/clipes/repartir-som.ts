// Links each film to the sound that is heard with it, before a tool that goes by what is said takes one along with the
// other. The editor's blade divides a picture or a sound alone, and the second half is linked to nothing.

import { porSegundo } from '../por-segundo.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { emComum, fimDoClipe, MENOR_TRECHO, trechoDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { dividirClipeEm, novosGrupos, podeDividir } from './dividir.ts';
import { emSincronia } from './vinculados.ts';

/**
 * What is about to be edited stays whole. The sounds of films are divided as the films are, or silent films as the
 * sounds are, and each part is linked to the one that it runs with:
 *
 *     edited   |  a  |  b  |        |  a  |  b  |
 *              |     a     |   ->   |  a  |  b  |
 */
export function repartirSom(projeto: Pick<Projeto, 'trilhas'>, { tipo }: Pick<Trilha, 'tipo'>): void {
  const livres = projeto.trilhas.filter(({ trancada }) => !trancada);
  const inteiros = livres.filter((trilha) => trilha.tipo === tipo).flatMap(({ clipes }) => clipes);
  const entre = porSegundo(
    inteiros.map((clipe) => ({ clipe, inicio: clipe.inicio, fim: fimDoClipe(clipe) })),
  );
  const grupoDe = criarGrupos(projeto);
  for (const trilha of livres.filter((uma) => uma.tipo === (tipo === 'audio' ? 'video' : 'audio')))
    trilha.clipes = trilha.clipes.flatMap((clipe) => {
      const juntos = entre(clipe.inicio, fimDoClipe(clipe))
        .map((um) => um.clipe)
        .filter((um) => (tipo === 'audio' ? clipe : um).mudo && tocaJunto(um, clipe));
      const partes = [clipe];
      for (const [i, um] of emFila(juntos, clipe.grupo).entries()) {
        if (i > 0) {
          if (!podeDividir(partes.at(-1)!, um.inicio)) continue;
          partes.push(dividirClipeEm(partes.at(-1)!, um.inicio));
        }
        partes.at(-1)!.grupo = grupoDe(um);
      }
      return partes;
    });
}

function tocaJunto(um: Clipe, outro: Clipe): boolean {
  const comum = Math.min(fimDoClipe(um), fimDoClipe(outro)) - Math.max(um.inicio, outro.inicio);
  return comum >= MENOR_TRECHO && emSincronia(um, outro);
}

/** One after the other, without what lies over them. Of two that lie over each other, the linked one counts. */
function emFila(clipes: readonly Clipe[], grupo: string | undefined): Clipe[] {
  const ligado = (clipe: Clipe): number => Number(grupo !== undefined && clipe.grupo === grupo);
  const fila: Clipe[] = [];
  for (const clipe of clipes.toSorted((a, b) => ligado(b) - ligado(a) || porInicio(a, b)))
    if (fila.every((um) => emComum(trechoDoClipe(um), trechoDoClipe(clipe)) < MENOR_TRECHO)) fila.push(clipe);
  return fila.sort(porInicio);
}

/** Of several clips that share a group, the first one keeps it. */
function criarGrupos(projeto: Pick<Projeto, 'trilhas'>): (clipe: Clipe) => string {
  const grupos = novosGrupos(projeto);
  const donos = new Map<string, Clipe>();
  return (clipe) => {
    const { grupo } = clipe;
    if (!grupo || (donos.get(grupo) ?? clipe) !== clipe) clipe.grupo = grupos(clipe);
    donos.set(clipe.grupo!, clipe);
    return clipe.grupo!;
  };
}
