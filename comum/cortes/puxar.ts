// Moves the film from one clip on: for a transition into that clip, or where nothing is left before it.

import { acompanharFilme } from '../cartelas.ts';
import { type ClipeNaTrilha, dividirSomDesde, vinculadosA } from '../clipes.ts';
import { FRESTA } from '../limites.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe, Projeto, Trilha } from '../projeto/tipos.ts';
import { porNoLugar } from './no-lugar.ts';
import { papelNoFilme } from './papel.ts';
import { passosDosOutros } from './passos.ts';

/** Starts are stored to the millisecond. */
const MESMO_INSTANTE = 0.001;

/**
 * The clip comes earlier by so many seconds, with all that goes along: what begins there or later on any track, or what
 * follows it without a gap if it isn't of the film itself. By less than 0 seconds, it goes later.
 */
export function puxarDesde(
  projeto: Pick<Projeto, 'trilhas'>,
  lugar: ClipeNaTrilha,
  segundos: number,
): void {
  if (!segundos) return;
  const { trilha } = lugar;
  const desde = lugar.clipe.inicio - MESMO_INSTANTE;
  const passoEm = (t: number): number => (t >= desde ? -segundos : 0);
  const doFilme = papelNoFilme(projeto, lugar) === 'filme';
  if (doFilme) dividirSomDesde(projeto, desde);
  const levarCartelas = acompanharFilme(projeto, { falada: trilha });
  const passos = doFilme
    ? passosDosOutros(projeto, { fecham: new Set([trilha]), passoEm }, new Set())
    : passosDe(projeto, seguidosDe(projeto, lugar), -segundos);
  // Two clips that come to lie over each other are a transition, too, and neither gives way.
  porNoLugar(projeto, { partes: new Map(), passos, fecham: new Set(projeto.trilhas) });
  levarCartelas();
}

/** The clip, and what follows it without a gap. The separated sound of a film stays with that. */
function seguidosDe(projeto: Pick<Projeto, 'trilhas'>, { trilha, clipe }: ClipeNaTrilha): Clipe[] {
  const seguidos = [clipe];
  let fim = fimDoClipe(clipe);
  for (const um of trilha.clipes.toSorted(porInicio)) {
    if (um === clipe || um.inicio < clipe.inicio) continue;
    if (um.inicio > fim + FRESTA || papelNoFilme(projeto, { trilha, clipe: um }) === 'filme') break;
    seguidos.push(um);
    fim = Math.max(fim, fimDoClipe(um));
  }
  return seguidos;
}

function passosDe(
  projeto: Pick<Projeto, 'trilhas'>,
  clipes: readonly Clipe[],
  passo: number,
): Map<Clipe, number> {
  const vao = new Set([...clipes, ...vinculadosA(projeto, clipes).map(({ clipe }) => clipe)]);
  const todos = projeto.trilhas.flatMap((uma: Trilha) => uma.clipes);
  return new Map(todos.map((um) => [um, vao.has(um) ? passo : 0]));
}
