// Onto which text track new captions go, and whether they are read along with others.

import { porSegundo } from '../por-segundo.ts';
import { emComum, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Trilha } from '../projeto/tipos.ts';
import { ehLegenda } from './dono.ts';

/** Whether the film shows what stands on it. */
export function mostraTextos({ tipo, oculta, opacidade }: Trilha): boolean {
  return tipo === 'texto' && !oculta && opacidade > 0;
}

/** The track with the captions, `escolhida` before others: a track may hold titles alone. */
export function trilhaComLegendas(trilhas: readonly Trilha[], escolhida: Trilha): Trilha | undefined {
  return [escolhida, ...trilhas].find(({ textos }) => textos.some(ehLegenda));
}

/**
 * With the captions that are there and seen, of `escolhida` first. Those that would lie over them, as in a second language, go to an
 * empty track if there is one.
 */
export function trilhaDasLegendas(
  trilhas: readonly Trilha[],
  novas: readonly Cartela[],
  escolhida: Trilha,
): Trilha {
  const aVista = trilhas.filter(mostraTextos);
  const ocupada = trilhaComLegendas(aVista, escolhida);
  if (!ocupada) return escolhida;
  const vazia = [escolhida, ...aVista].find(({ textos, trancada }) => !textos.length && !trancada);
  return vazia && lidasCom(ocupada.textos)(novas) ? vazia : ocupada;
}

/**
 * Whether captions stand where these do for most of the time. At a transition between clips, they only take turns. One that
 * stands for a whole phrase may be read along with many of single words.
 */
export function lidasCom(outras: readonly Cartela[]): (novas: readonly Trecho[]) => boolean {
  const em = porSegundo(outras.filter(ehLegenda));
  return (novas) => {
    let [duram, juntas] = [0, 0];
    for (const nova of novas) {
      const dura = nova.fim - nova.inicio;
      const comuns = em(nova.inicio, nova.fim).map((outra) => Math.max(0, emComum(nova, outra)));
      duram += dura;
      juntas += Math.min(
        dura,
        comuns.reduce((soma, comum) => soma + comum, 0),
      );
    }
    return juntas > duram / 2;
  };
}
