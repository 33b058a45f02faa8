// Where the moments of a clip's file stand on the timeline, and the other way round.

import { arredondar, limitar, numero } from '../numeros.ts';
import { tempoParado } from '../projeto/duracao.ts';
import {
  duracaoBruta,
  fimDoClipe,
  fimNoArquivo,
  MENOR_TRECHO,
  TOLERANCIA,
  type Trecho,
} from '../projeto/tempo.ts';
import type { Clipe } from '../projeto/tipos.ts';
import { percorrido, tempoDePercorrer } from './rampa.ts';

/**
 * The timeline second at which the clip plays second `t` of its file, through its speed, ramp and direction.
 * A moment that was trimmed away falls before the clip's start or after its end.
 */
export function tempoNaTimeline(clipe: Clipe, t: number): number {
  const parado = tempoParado(clipe);
  const percurso = clipe.reverso ? fimNoArquivo(clipe) - t : t - clipe.entrada;
  return (
    clipe.inicio + (parado ? (percurso * parado) / duracaoBruta(clipe) : tempoDePercorrer(clipe, percurso))
  );
}

/** Where a stretch of the file is played. In a reversed clip the stretch's end comes first. */
export function trechoNaTimeline(clipe: Clipe, { inicio, fim }: Trecho): { inicio: number; fim: number } {
  const [a, b] = [tempoNaTimeline(clipe, inicio), tempoNaTimeline(clipe, fim)];
  return { inicio: Math.min(a, b), fim: Math.max(a, b) };
}

/** The same, as far as the clip plays it. */
export function trechoNoClipe(clipe: Clipe, trecho: Trecho): Trecho {
  const { inicio, fim } = trechoNaTimeline(clipe, trecho);
  const noClipe = (t: number): number => limitar(t, clipe.inicio, fimDoClipe(clipe));
  return { inicio: noClipe(inicio), fim: noClipe(fim) };
}

/**
 * The timeline second at which clips of one file begin to play this stretch of it. One whose beginning was cut out is
 * nearest to the cut there.
 */
export function ondeToca(clipes: readonly Clipe[], trecho: Trecho): number | undefined {
  const longe = (clipe: Clipe): number =>
    Math.max(0, clipe.entrada - trecho.inicio, trecho.inicio - saidaConhecida(clipe) + TOLERANCIA);
  const [clipe] = clipes.toSorted((a, b) => longe(a) - longe(b));
  if (!clipe) return undefined;
  const { inicio } = trechoNaTimeline(clipe, trecho);
  return arredondar(limitar(inicio, clipe.inicio, fimDoClipe(clipe) - MENOR_TRECHO), 3);
}

/** The inverse of `tempoNaTimeline`: the second of its file that the clip plays at a moment of the timeline. */
export function segundoDoArquivo(clipe: Clipe, t: number): number {
  const parado = tempoParado(clipe);
  const rel = t - clipe.inicio;
  const percurso = parado ? (rel * duracaoBruta(clipe)) / parado : percorrido(clipe, rel);
  return clipe.reverso ? fimNoArquivo(clipe) - percurso : clipe.entrada + percurso;
}

/** The stretch of its file that the clip plays in a span of the timeline. */
export function trechoNoArquivo(clipe: Clipe, { inicio, fim }: Trecho): Trecho {
  const [a, b] = [inicio, fim].map((t) => arredondar(segundoDoArquivo(clipe, Math.max(clipe.inicio, t)), 3));
  return { inicio: Math.min(a!, b!), fim: Math.max(a!, b!) };
}

/** The parts of the stretches that lie inside the clip's present trim. */
export function trechosNoAparo(clipe: Clipe, trechos: readonly Trecho[]): Trecho[] {
  const saida = saidaConhecida(clipe);
  return trechos
    .map(({ inicio, fim }) => ({ inicio: Math.max(inicio, clipe.entrada), fim: Math.min(fim, saida) }))
    .filter(({ inicio, fim }) => arredondar(fim - inicio, 3) >= MENOR_TRECHO);
}

/** What lies between the stretches, from second `de` of the file to `ate`. A gap shorter than a clip is left out. */
export function vaosEntre(trechos: readonly Trecho[], de: number, ate: number): Trecho[] {
  const vaos: Trecho[] = [];
  let cursor = de;
  for (const { inicio, fim } of [...trechos, { inicio: ate, fim: ate }]) {
    const vao = { inicio: arredondar(cursor, 3), fim: arredondar(Math.min(inicio, ate), 3) };
    if (arredondar(vao.fim - vao.inicio, 3) >= MENOR_TRECHO) vaos.push(vao);
    cursor = Math.max(cursor, fim);
  }
  return vaos;
}

/** Where the clip plays these beats of its file, ascending. Those that were trimmed away are not heard. */
export function batidasNaTimeline(clipe: Clipe, batidas: readonly number[]): number[] {
  const [entrada, saida] = [clipe.entrada, saidaConhecida(clipe)];
  return batidas
    .filter((t) => t >= entrada && t < saida)
    .map((t) => tempoNaTimeline(clipe, t))
    .sort((a, b) => a - b);
}

/** A clip without an out point, whose file nobody has measured, has no end yet. */
function saidaConhecida(clipe: Clipe): number {
  const temFim = clipe.saida !== null || numero(clipe._duracaoArquivo) > 0;
  return temFim ? fimNoArquivo(clipe) : Number.POSITIVE_INFINITY;
}
