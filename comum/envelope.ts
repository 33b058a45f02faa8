// Where a track's volume stands at a moment of the timeline. Preview and render read the same line, so
// what is heard while editing is what the file holds.

import { arredondar } from './numeros.ts';
import type { Trecho } from './projeto/tempo.ts';
import { escreverPontos, lerPontos, type Ponto } from './velocidade.ts';

/** Points closer than this count as a step: the level can't change faster. */
export const PASSO_MINIMO = 0.001;

/** Seconds before a cut in which music that plays on over it comes to the level behind it: a sudden one would be heard. */
export const CHEGADA_DA_MUSICA = 0.2;

const ANTES_DE_TUDO: Mudanca = { de: -1, para: -1 };

/** The line's points in time order, at least one; values from 0 to 2. An empty text is full volume. */
export function pontosDeVolume(texto: unknown): Ponto[] {
  return lerPontos(texto, 0, 2).sort((a, b) => a.t - b.t);
}

/** The volume at `t` seconds: linear between points, the first and last value held outside. */
export function volumeEm(texto: unknown, t: number): number {
  return valorEm(pontosDeVolume(texto), t);
}

/** What is heard from second `de` of the timeline on is heard from `para` on: just as fast, or by another `ritmo`. */
export type Mudanca = { de: number; para: number; ritmo?: Ritmo | undefined };
/** From a moment of the timeline to the one at which the same is heard now, and back. */
type Ritmo = { agora: (t: number) => number; antes: (t: number) => number };

/** The line when these spans are taken out of the timeline. */
export function envelopeSemTrechos(envelope: string, trechos: readonly Trecho[], chegada = 0): string {
  let fechado = 0;
  const mudancas = trechos.map(({ inicio, fim }) => {
    fechado += fim - inicio;
    return { de: fim, para: fim - fechado };
  });
  return envelopeMudado(envelope, mudancas, chegada);
}

/**
 * The line when parts of the timeline move, in their order: each one covers the end of the one before, or leaves a gap.
 * Every sound that stays keeps its level, so there may be a step between two parts, or a slope of `chegada` seconds before it.
 */
export function envelopeMudado(envelope: string, mudancas: readonly Mudanca[], chegada = 0): string {
  const passo = ({ de, para }: Mudanca): number => arredondar(para - de, 3);
  const partes = [ANTES_DE_TUDO, ...mudancas].filter(
    (parte, i, todas) =>
      i === 0 || parte.ritmo || todas[i - 1]!.ritmo || passo(parte) !== passo(todas[i - 1]!),
  );
  const antes = pontosDeVolume(envelope);
  const primeira = partes[1];
  if (!primeira || antes.every(({ t }) => t <= Math.min(primeira.de, primeira.para))) return envelope;

  const depois = partes.flatMap(({ de, para, ritmo }, i) => {
    const seguinte = partes[i + 1];
    const agora = ritmo?.agora ?? ((t) => t + para - de);
    const antesDe = ritmo?.antes ?? ((t) => t + de - para);
    const ate = seguinte ? Math.min(seguinte.de, antesDe(seguinte.para)) : Number.POSITIVE_INFINITY;
    if (ate <= de) return [];
    const dentro = antes.filter(({ t }) => t > de && t < ate);
    // An earlier cut may have left a step there: what stays before it is heard at the step's first level.
    const ultimo = antes.find(({ t }) => t === ate)?.v ?? valorEm(antes, ate);
    return [
      ...(i ? [{ t: para, v: valorEm(antes, de), emenda: true }] : []),
      ...dentro.map(({ t, v }) => ({ t: agora(t), v, emenda: false })),
      ...(seguinte ? [...new Set([agora(ate), seguinte.para])] : []).map((t) => ({
        t,
        v: ultimo,
        emenda: true,
      })),
    ];
  });
  // A line that is flat across a seam needs no new point there.
  const precisos = depois.filter(({ v, emenda }, i) => {
    const [a = { v }, b = { v }] = [depois[i - 1], depois[i + 1]];
    return !emenda || a.v !== v || b.v !== v;
  });
  const inclinados = precisos.flatMap((ponto, i) => {
    const [anterior, seguinte] = [precisos[i - 1], precisos[i + 1]];
    const degrau = ponto.emenda && seguinte?.emenda && seguinte.t - ponto.t < PASSO_MINIMO;
    if (!chegada || !degrau) return ponto;
    // A point of the line that is nearer than that begins the slope itself.
    if (anterior && ponto.t - anterior.t < chegada) return [];
    return { ...ponto, t: Math.max(0, ponto.t - chegada) };
  });
  const semRepetir = inclinados.filter(
    ({ t, v }, i) => t !== inclinados[i - 1]?.t || v !== inclinados[i - 1]?.v,
  );
  return escreverPontos(semRepetir.length ? semRepetir : depois.slice(0, 1));
}

function valorEm(lista: readonly Ponto[], t: number): number {
  const depois = lista.findIndex((ponto) => t < ponto.t);
  if (depois === -1) return lista.at(-1)!.v;
  const b = lista[depois]!;
  const a = lista[depois - 1] ?? b;
  return a.v + ((b.v - a.v) * (t - a.t)) / Math.max(PASSO_MINIMO, b.t - a.t);
}
