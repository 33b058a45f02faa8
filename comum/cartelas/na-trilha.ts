// Onto which text track new captions go, and whether they are read along with others.

import { porSegundo } from '../por-segundo.ts';
import { emComum } from '../projeto/tempo.ts';
import type { Cartela, Trilha } from '../projeto/tipos.ts';
import { ehLegenda } from './dono.ts';

/**
 * With the captions that are there, of `escolhida` first. Those that would lie over them, as in a second language, go to an
 * empty track if there is one.
 */
export function trilhaDasLegendas(
  trilhas: readonly Trilha[],
  novas: readonly Cartela[],
  escolhida: Trilha,
): Trilha {
  const deTexto = trilhas.filter(({ tipo }) => tipo === 'texto');
  const ocupada = [escolhida, ...deTexto].find(({ textos }) => textos.some(ehLegenda));
  if (!ocupada) return escolhida;
  const vazia = [escolhida, ...deTexto].find(({ textos, trancada }) => !textos.length && !trancada);
  return vazia && lidasComOutras(novas, ocupada.textos) ? vazia : ocupada;
}

/** Whether other captions stand there most of the time. At a transition between clips, they only take turns. */
export function lidasComOutras(novas: readonly Cartela[], outras: readonly Cartela[]): boolean {
  const em = porSegundo(outras.filter(ehLegenda));
  const [duram, juntas] = novas.reduce(
    ([duram, juntas], nova) => {
      const comuns = em(nova.inicio, nova.fim).map((outra) => emComum(nova, outra));
      return [duram + nova.fim - nova.inicio, juntas + Math.max(0, ...comuns)];
    },
    [0, 0],
  );
  return juntas > duram / 2;
}
