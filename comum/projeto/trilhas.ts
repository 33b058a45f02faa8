// Taking tracks out of a project.

import type { Projeto, Trilha } from './tipos.ts';

/** Ducking ends with the track that leads it: the render would refuse a voice that isn't there. */
export function manterTrilhas(projeto: Projeto, trilhas: Trilha[]): void {
  projeto.trilhas = trilhas;
  const { audio } = projeto;
  if (audio.duckingTrilha && !trilhas.some(({ id }) => id === audio.duckingTrilha))
    Object.assign(audio, { ducking: false, duckingTrilha: '' });
}
