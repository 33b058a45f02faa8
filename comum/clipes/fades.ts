// Where the fades of a clip lie. A fade is at most as long as its clip: a shorter clip fades all the way too, and has the
// whole fade again once it is longer. A cut inside a fade leaves a part of it in either half: each one knows how much lies
// outside, so that picture and sound go on fading over the cut, as long as the other half is there.

import { arredondar, numero } from '../numeros.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { duracaoNaTimeline, fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Clipe } from '../projeto/tipos.ts';

/** Whether the fade belongs to the clip's start or to its end. */
const PONTA = {
  fadeEntrada: 'inicio',
  fadeSaida: 'fim',
  fadeAudioEntrada: 'inicio',
  fadeAudioSaida: 'fim',
} as const satisfies { [campo in keyof Clipe]?: string };

export type CampoDeFade = keyof typeof PONTA;
const CAMPOS = Object.keys(PONTA) as CampoDeFade[];

/**
 * Seconds of a fade that was cut: those in this clip, and those before and after it. Once the clip's field is no
 * longer `dentro`, somebody has set a fade of its own. `segue` is for a copy that ends in the middle of the film.
 */
export type FadeCortado = { dentro: number; antes: number; depois: number; segue?: true };

/** Seconds. What is left of a fade by rounding is none. */
const QUASE = 1e-4;
/** Seconds. Clips that lie within this of each other, in their file and on the timeline, meet. */
export const JUNTOS = 0.002;

/**
 * When the fade begins and ends, in seconds from the start of a clip that lasts `duracao`; null for none. It keeps to its
 * end of the clip, whatever is trimmed off the other. What is shown or heard of a film has gone through `acabarFades` before.
 */
export function trechoDoFade(clipe: Clipe, campo: CampoDeFade, duracao: number): Trecho | null {
  const dentro = numero(clipe[campo]);
  if (!(dentro > 0)) return null;
  const noInicio = PONTA[campo] === 'inicio';
  const corte = corteDe(clipe, campo);
  if (!corte)
    return noInicio
      ? { inicio: 0, fim: Math.min(dentro, duracao) }
      : { inicio: Math.max(0, duracao - dentro), fim: duracao };
  const inicio = noInicio ? 0 : duracao - dentro;
  return { inicio: inicio - corte.antes, fim: inicio + dentro + corte.depois };
}

/**
 * For a copy that is to be seen and heard: a fade that a cut went through keeps to those of its clips that are still there,
 * one after the other. Where one was deleted, the film would else begin or break off half lit, and at half its loudness.
 */
export function acabarFades(clipes: readonly Clipe[]): void {
  const emOrdem = clipes.toSorted(porInicio);
  const mudancas = emOrdem.map((clipe, i) => {
    if (!clipe._fadesCortados) return {};
    const duracao = duracaoNaTimeline(clipe);
    return escrever(duracao, (campo) => {
      const trecho = trechoDoFade(clipe, campo, duracao);
      if (!trecho) return null;
      let [de, ate] = [i, i];
      while (fadeSegue(emOrdem[de - 1], emOrdem[de], campo)) de--;
      while (fadeSegue(emOrdem[ate], emOrdem[ate + 1], campo)) ate++;
      const comeco = emOrdem[de]!.inicio - clipe.inicio;
      const segue = corteDe(emOrdem[ate]!, campo)?.segue;
      const fim = segue ? trecho.fim : fimDoClipe(emOrdem[ate]!) - clipe.inicio;
      return { inicio: Math.max(comeco, trecho.inicio), fim: Math.min(fim, trecho.fim) };
    });
  });
  for (const [i, mudanca] of mudancas.entries()) Object.assign(emOrdem[i]!, mudanca);
}

/** Whether `b` begins where `a` ends, and a fade of both runs on over the cut. */
function fadeSegue(a: Clipe | undefined, b: Clipe | undefined, campo: CampoDeFade): boolean {
  return Boolean(
    a && b && corteDe(a, campo)?.depois && corteDe(b, campo)?.antes && b.inicio <= fimDoClipe(a) + JUNTOS,
  );
}

/** None once somebody has set another fade. */
function corteDe(clipe: Clipe, campo: CampoDeFade): FadeCortado | undefined {
  const corte = clipe._fadesCortados?.[campo];
  return corte?.dentro === numero(clipe[campo]) ? corte : undefined;
}

/** The clip's fade fields in the piece between two moments of it; the clip lasts `duracao`. */
export function fadesEntre(clipe: Clipe, duracao: number, { inicio, fim }: Trecho): Partial<Clipe> {
  return escrever(fim - inicio, (campo) => mover(trechoDoFade(clipe, campo, duracao), -inicio));
}

/** A clip with the seconds that it lasts. */
export type Medido = { clipe: Clipe; duracao: number };

/** Whether none of these fades begins or ends at the seam between two clips: `b` begins where `a` ends. */
export function fadesSeguem(a: Medido, b: Medido, campos: readonly CampoDeFade[] = CAMPOS): boolean {
  return campos.every((campo) => {
    const antes = trechoDoFade(a.clipe, campo, a.duracao);
    const depois = mover(trechoDoFade(b.clipe, campo, b.duracao), a.duracao);
    if (antes && depois) return perto(antes.inicio, depois.inicio) && perto(antes.fim, depois.fim);
    if (PONTA[campo] === 'inicio') return !depois && (!antes || antes.fim <= a.duracao + JUNTOS);
    return !antes && (!depois || depois.inicio >= a.duracao - JUNTOS);
  });
}

/** The fade fields of one clip that plays both, where `fadesSeguem`. */
export function fadesJuntos(a: Medido, b: Medido): Partial<Clipe> {
  return escrever(a.duracao + b.duracao, (campo) =>
    PONTA[campo] === 'inicio'
      ? trechoDoFade(a.clipe, campo, a.duracao)
      : mover(trechoDoFade(b.clipe, campo, b.duracao), a.duracao),
  );
}

const perto = (x: number, y: number): boolean => Math.abs(x - y) <= JUNTOS;

const mover = (trecho: Trecho | null, segundos: number): Trecho | null =>
  trecho && { inicio: trecho.inicio + segundos, fim: trecho.fim + segundos };

/** The fade fields of a clip that lasts `duracao`, given where each fade begins and ends. */
function escrever(duracao: number, trechoDe: (campo: CampoDeFade) => Trecho | null): Partial<Clipe> {
  const cortados: NonNullable<Clipe['_fadesCortados']> = {};
  const campos: Partial<Clipe> = {};
  for (const campo of CAMPOS) {
    const { inicio, fim } = trechoDe(campo) ?? { inicio: 0, fim: 0 };
    const dentro = arredondar(Math.min(fim, duracao) - Math.max(inicio, 0), 6);
    campos[campo] = dentro > QUASE ? dentro : 0;
    const [antes, depois] = [Math.max(0, -inicio), Math.max(0, fim - duracao)];
    if (campos[campo] && (antes > QUASE || depois > QUASE)) cortados[campo] = { dentro, antes, depois };
  }
  return { ...campos, _fadesCortados: Object.keys(cortados).length ? cortados : undefined };
}
