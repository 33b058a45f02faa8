// What of a project becomes a piece of the draft.

import { type Cartela, type Clipe, escrito, type Projeto, type Trilha } from '../lib/projeto.ts';

/** For the video and audio tracks. */
export function clipesDe({ trilhas }: Projeto): Clipe[] {
  return trilhas.flatMap(({ tipo, clipes }) => (tipo === 'texto' ? [] : clipes));
}

/** For a text track; none for any other. */
export function cartelasDe({ tipo, textos }: Trilha): Cartela[] {
  return tipo === 'texto' ? textos.filter(({ texto }) => escrito(texto).trim()) : [];
}
