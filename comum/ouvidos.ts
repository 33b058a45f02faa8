// Which tracks and clips of a project can be heard at all.

import { tempoParado } from './projeto/duracao.ts';
import type { Clipe, Trilha } from './projeto/tipos.ts';

export function trilhaSoa(trilha: Trilha, trilhas: readonly Trilha[]): boolean {
  return !trilha.mudo && !trilha.oculta && (trilha.solo || !trilhas.some(({ solo }) => solo));
}

/** Whoever imports a file notes that it has no sound. A photo or a frozen film is silent. */
export function clipeSoa(clipe: Clipe): boolean {
  return !clipe.mudo && clipe.volume > 0 && clipe._canais !== 0 && !tempoParado(clipe);
}

/**
 * The files whose speech tells in which language this one is spoken: those of the films, and those on its own tracks.
 * Music on a track beside them may be sung in another language.
 */
export function faladosJuntos(trilhas: readonly Trilha[], arquivo: string): string[] {
  const faladas = trilhas.filter(
    ({ tipo, clipes }) => tipo === 'video' || clipes.some(({ caminho }) => caminho === arquivo),
  );
  return [...new Set(faladas.flatMap(({ clipes }) => clipes.map(({ caminho }) => caminho)))];
}

/**
 * Tells which clips are the voice of this track: its own, and the separated sound of those that are silent there.
 */
export function vozDe(trilha: Trilha): (clipe: Clipe, onde: Trilha) => boolean {
  const calados = new Set(
    trilha.clipes.filter((clipe) => !clipeSoa(clipe)).flatMap(({ grupo }) => grupo || []),
  );
  return (clipe, onde) => onde === trilha || (clipe.grupo !== undefined && calados.has(clipe.grupo));
}
