// Where a track's volume stands at a moment of the timeline. Preview and render read the same line, so
// what is heard while editing is what the file holds.

import { mapear } from './cartelas/sem-trecho.ts';
import type { Trecho } from './projeto/tempo.ts';
import { escreverPontos, lerPontos, type Ponto } from './velocidade.ts';

/** Points closer than this count as a step: the level can't change faster. */
export const PASSO_MINIMO = 0.001;

/** The line's points in time order, at least one; values from 0 to 2. An empty text is full volume. */
export function pontosDeVolume(texto: unknown): Ponto[] {
  return lerPontos(texto, 0, 2).sort((a, b) => a.t - b.t);
}

/** The volume at `t` seconds: linear between points, the first and last value held outside. */
export function volumeEm(texto: unknown, t: number): number {
  return valorEm(pontosDeVolume(texto), t);
}

/**
 * The line when these spans are taken out of the timeline. Every sound that stays keeps its level, so there may be
 * a step where a span was.
 */
export function envelopeSemTrechos(envelope: string, trechos: readonly Trecho[]): string {
  const antes = pontosDeVolume(envelope);
  // The last first: a span that is gone would move those after it.
  const depois = trechos.reduceRight<readonly Ponto[]>(semTrecho, antes);
  return depois === antes ? envelope : escreverPontos(depois);
}

function semTrecho(pontos: readonly Ponto[], trecho: Trecho): readonly Ponto[] {
  const { inicio, fim } = trecho;
  if (pontos.every(({ t }) => t <= inicio)) return pontos;
  const antes = pontos.filter(({ t }) => t < inicio);
  const depois = pontos.filter(({ t }) => t > fim).map(({ t, v }) => ({ t: mapear(t, trecho), v }));
  // An earlier cut may have left a step there: what stays before it is heard at the step's first level.
  const chegada = pontos.find(({ t }) => t === inicio)?.v ?? valorEm(pontos, inicio);
  const niveis = new Set([chegada, valorEm(pontos, fim)]);
  // A line that is flat across the span needs no new point there.
  const plana =
    new Set([...niveis, ...[antes.at(-1), depois[0]].flatMap((ponto) => ponto?.v ?? [])]).size === 1;
  const emenda = plana && antes.length + depois.length ? [] : [...niveis].map((v) => ({ t: inicio, v }));
  return [...antes, ...emenda, ...depois];
}

function valorEm(lista: readonly Ponto[], t: number): number {
  const depois = lista.findIndex((ponto) => t < ponto.t);
  if (depois === -1) return lista.at(-1)!.v;
  const b = lista[depois]!;
  const a = lista[depois - 1] ?? b;
  return a.v + ((b.v - a.v) * (t - a.t)) / Math.max(PASSO_MINIMO, b.t - a.t);
}
