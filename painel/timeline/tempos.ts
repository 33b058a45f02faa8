// The times of the project on show: where it ends and where it cuts.

import { arredondar } from '../../comum/numeros.ts';
import { fimDoClipe } from '../../comum/projeto.ts';
import { trilhas } from './geometria.ts';

/** The last end of a clip or card, on hidden tracks too. */
export function duracaoTotal(): number {
  let fim = 0;
  for (const { clipes, textos } of trilhas()) {
    for (const clipe of clipes) fim = Math.max(fim, fimDoClipe(clipe));
    for (const cartela of textos) fim = Math.max(fim, cartela.fim);
  }
  return fim;
}

/** What the overview strip and the fit spread over the canvas: never less than a second. */
export const duracaoDaVisao = (): number => Math.max(1, duracaoTotal());

/** 0 and every start and end, each once, ascending. */
export function bordas(): number[] {
  const dosTextos = trilhas().flatMap(({ textos }) => textos.flatMap(({ inicio, fim }) => [inicio, fim]));
  return emOrdem([...dosClipes(), ...dosTextos]);
}

/** The same of pictures and sounds alone: a talk has a caption for each word. */
export function cortes(): number[] {
  return emOrdem(dosClipes());
}

function dosClipes(): number[] {
  return trilhas().flatMap(({ clipes }) => clipes.flatMap((clipe) => [clipe.inicio, fimDoClipe(clipe)]));
}

function emOrdem(tempos: readonly number[]): number[] {
  return [...new Set([0, ...tempos.map((t) => arredondar(t, 3))])].sort((a, b) => a - b);
}
