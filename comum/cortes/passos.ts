// How far each clip goes that stands over a film that is cut.

import { FRESTA } from '../limites.ts';
import { tempoParado } from '../projeto/duracao.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { cedeu } from './ceder.ts';
import type { Fechamento } from './fechamento.ts';

/**
 * In seconds; none for those that are cut themselves. Linked clips go as far as their picture. A song or a narration in
 * several pieces is one sound, as it was before somebody divided it, and so is a photo: the song would skip.
 */
export function passosDosOutros(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  { fecham, passoEm }: Pick<Fechamento, 'fecham'> & { passoEm: (t: number, clipe: Clipe) => number },
  cortados: { has(clipe: Clipe): boolean },
): Map<Clipe, number> {
  const passos = new Map<Clipe, number>();
  const doGrupo = new Map<string, number>();
  const filmados = new Set(
    trilhas.flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : [])).map(({ caminho }) => caminho),
  );
  const passoDe = (clipe: Clipe, { tipo, trancada, clipes }: Trilha): number => {
    const { grupo, inicio, caminho } = clipe;
    if (trancada) return 0;
    if (grupo) return doGrupo.get(grupo) ?? passoEm(inicio, clipe);
    // What a film says without its picture belongs to the film.
    const umSo = tempoParado(clipe) > 0 || (tipo === 'audio' && !filmados.has(caminho));
    // From the end: a talk's microphone lies in hundreds of pieces, each behind the one before.
    const anterior = umSo && clipes.findLast((um) => segue(um, clipe));
    return (anterior ? passos.get(anterior) : undefined) ?? passoEm(inicio, clipe);
  };
  const vez = (trilha: Trilha): number => (fecham.has(trilha) ? 0 : trilha.tipo === 'video' ? 1 : 2);
  for (const trilha of trilhas.toSorted((a, b) => vez(a) - vez(b)))
    for (const clipe of trilha.clipes.toSorted(porInicio)) {
      if (cortados.has(clipe)) continue;
      const passo = fecham.has(trilha) ? passoEm(clipe.inicio, clipe) : passoDe(clipe, trilha);
      passos.set(clipe, passo);
      if (clipe.grupo && !doGrupo.has(clipe.grupo)) doGrupo.set(clipe.grupo, passo);
    }
  return passos;
}

/** The track's clips in order of start, with those in one list that are one sound, in pieces. */
export function sonsInteiros({ clipes }: Pick<Trilha, 'clipes'>): [Clipe, ...Clipe[]][] {
  const sons: [Clipe, ...Clipe[]][] = [];
  for (const clipe of clipes.toSorted(porInicio)) {
    const som = sons.findLast((pedacos) => segue(pedacos.at(-1)!, clipe));
    if (som) som.push(clipe);
    else sons.push([clipe]);
  }
  return sons;
}

/** One that had to give way to the next ended later before, and only touches it since. */
function segue(antes: Clipe, { caminho, inicio }: Clipe): boolean {
  const encosta = antes.inicio < inicio && inicio < fimDoClipe(antes) + FRESTA;
  return antes.caminho === caminho && encosta && !cedeu(antes);
}
