// Onto which text track new captions go, and whether they are read along with others.

import { porSegundo } from '../por-segundo.ts';
import { emComum } from '../projeto/tempo.ts';
import type { Cartela, Trilha } from '../projeto/tipos.ts';
import { ehLegenda } from './dono.ts';

/** The track with the captions, `escolhida` before others: a track may hold titles alone. */
export function trilhaComLegendas(trilhas: readonly Trilha[], escolhida: Trilha): Trilha | undefined {
  return [escolhida, ...trilhas].find(({ textos }) => textos.some(ehLegenda));
}

/**
 * With the captions that are there, of `escolhida` first. Those that would lie over them, as in a second language, go to an
 * empty track if there is one.
 */
export function trilhaDasLegendas(
  trilhas: readonly Trilha[],
  novas: readonly Cartela[],
  escolhida: Trilha,
): Trilha {
  const ocupada = trilhaComLegendas(trilhas, escolhida);
  if (!ocupada) return escolhida;
  const vazia = [escolhida, ...trilhas].find(
    ({ tipo, textos, trancada }) => tipo === 'texto' && !textos.length && !trancada,
  );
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
