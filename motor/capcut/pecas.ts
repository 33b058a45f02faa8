// What of a project becomes a piece of the draft.

import { escrito } from '../../comum/registro.ts';
import type { Cartela, Clipe, Projeto, Trilha } from '../lib/filme/projeto.ts';

/** For the video and audio tracks. */
export function clipesDe({ trilhas }: Projeto): Clipe[] {
  return trilhas.flatMap(({ tipo, clipes }) => (tipo === 'texto' ? [] : clipes));
}

/** For a text track; none for any other. */
export function cartelasDe({ tipo, textos }: Trilha): Cartela[] {
  return tipo === 'texto' ? textos.filter(({ texto }) => escrito(texto).trim()) : [];
}
