// The needle's jumps that keys and transport ask for.

import { APP } from '../app/estado.ts';
import { reposicionar } from '../previa.ts';
import { cortes, cursor, duracaoTotal, TL } from '../timeline.ts';

/** A cut this near to the needle is the one that it stands on. */
const NO_CORTE = 0.02;

export function levarAgulha(t: number): void {
  reposicionar(cursor(t));
}

/** With the view, so that the needle stays on screen. */
export function irAoInicio(): void {
  TL.deslocamento = 0;
  levarAgulha(0);
}

export function irAoFim(): void {
  levarAgulha(duracaoTotal());
}

export function irAoCorte(sentido: 1 | -1): void {
  const alem = cortes().filter((corte) => (corte - TL.cursor) * sentido > NO_CORTE);
  const corte = alem.at(sentido > 0 ? 0 : -1);
  if (corte !== undefined) levarAgulha(corte);
}

export function andar(sentido: 1 | -1, passo: 'quadro' | 'segundo'): void {
  levarAgulha(TL.cursor + sentido * (passo === 'segundo' ? 1 : 1 / (APP.projeto.fps || 30)));
}
