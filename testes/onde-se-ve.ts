// Follows what a film shows through a command: the second of the talk that is seen at a moment, and where that second is
// seen afterwards.

import { segundoDoArquivo, tempoNaTimeline } from '../comum/clipes.ts';
import { type Clipe, fimDoClipe, type Projeto } from '../comum/projeto.ts';
import { falaDoArquivo } from './ouvir-e-ver.ts';

/** The pictures of the talk, not what lies over or behind them. */
export function filmesDe({ trilhas }: Projeto): Clipe[] {
  return falados(trilhas.filter(({ tipo }) => tipo === 'video'));
}

/** The second of the film at this moment: none over black, two where a transition shows two. */
export function oQueSeVe(projeto: Projeto, t: number): number[] {
  return filmesDe(projeto)
    .filter((um) => um.inicio <= t && t < fimDoClipe(um))
    .map((um) => segundoDoArquivo(um, t));
}

export function saiuDoFilme(projeto: Projeto, segundos: readonly number[]): boolean {
  return segundos.some((um) => ondeSeVe(projeto, um) === undefined);
}

/** Where each of these seconds is seen. One that was cut out may be at what is left on either side of it. */
export function ondeSeVeriam(projeto: Projeto, segundos: readonly number[]): number[] {
  return segundos.flatMap((segundo) => ondeSeVe(projeto, segundo) ?? beirasDoCorte(projeto, segundo));
}

function ondeSeVe(projeto: Projeto, segundo: number): number | undefined {
  const clipe = filmesDe(projeto).find(({ entrada, saida }) => entrada <= segundo && segundo < saida!);
  return clipe && tempoNaTimeline(clipe, segundo);
}

/** Of the picture, and of the sound that may go on behind it. */
function beirasDoCorte(projeto: Projeto, segundo: number): number[] {
  return [filmesDe(projeto), falados(projeto.trilhas)].flatMap((clipes) => {
    const falas = clipes.sort((a, b) => a.entrada - b.entrada);
    const antes = falas.findLast(({ saida }) => saida! <= segundo);
    const depois = falas.find(({ entrada }) => entrada > segundo);
    return [antes && fimDoClipe(antes), depois?.inicio].filter((t) => t !== undefined);
  });
}

function falados(trilhas: Projeto['trilhas']): Clipe[] {
  return trilhas.flatMap(({ clipes }) => clipes).filter(({ caminho }) => falaDoArquivo(caminho).length);
}
