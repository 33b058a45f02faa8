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
 * Tells which clips are the voice of this track: its own, and the separated sound of those that are silent there.
 */
export function vozDe(trilha: Trilha): (clipe: Clipe, onde: Trilha) => boolean {
  const calados = new Set(
    trilha.clipes.filter((clipe) => !clipeSoa(clipe)).flatMap(({ grupo }) => grupo || []),
  );
  return (clipe, onde) => onde === trilha || (clipe.grupo !== undefined && calados.has(clipe.grupo));
}
