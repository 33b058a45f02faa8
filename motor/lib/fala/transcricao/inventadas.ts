// Over sound in which nobody speaks, whisper makes up sentences: "1-2-3-4-4-4" over typing, thanks for watching over
// silence. It makes up whole ones, never a word among others.

import { PASSO, RELEVO_DA_FALA } from './fala.ts';
import { ditosDe } from './palavras.ts';
import type { Segmento, Token } from './whisper.ts';

/** A tenth of a second, in steps: clicks and keys are shorter. */
const SILABA = 0.1 / PASSO;

/** Whether somebody says it. In doubt somebody does: a lost word is worse than one too many. `voz` is that of `vozPorPasso`. */
export function ditoPorAlguem(segmento: Segmento, voz: Uint8Array): boolean {
  const ditos = ditosDe(segmento);
  if (ditos.filter((token) => temVoz(token, voz)).length < ditos.length / 8) return false;
  // Where the text doesn't belong to the sound, whisper's attention piles up. So it does where speech was misheard.
  const trecho = entre(voz, ditos[0]?.offsets.from ?? 0, ditos.at(-1)?.offsets.to ?? 0);
  return !amontoados(ditos) || trecho.some((relevo) => relevo >= RELEVO_DA_FALA);
}

/** By one of whisper's two clocks at least. */
function temVoz({ offsets, t_dtw }: Token, voz: Uint8Array): boolean {
  return (
    temSilaba(entre(voz, offsets.from, offsets.to)) ||
    (t_dtw >= 0 && temSilaba(entre(voz, t_dtw * 10 - 300, t_dtw * 10 + 100)))
  );
}

function temSilaba(trecho: Uint8Array): boolean {
  let seguidos = 0;
  return trecho.some((relevo) => {
    seguidos = relevo ? seguidos + 1 : 0;
    return seguidos >= SILABA;
  });
}

function amontoados(ditos: readonly Token[]): boolean {
  const instantes = ditos.map(({ t_dtw }) => t_dtw).filter((instante) => instante >= 0);
  return instantes.length >= 3 && new Set(instantes).size < instantes.length / 2;
}

/** Milliseconds. */
function entre(voz: Uint8Array, de: number, ate: number): Uint8Array {
  const passo = PASSO * 1000;
  return voz.subarray(Math.max(0, Math.floor(de / passo)), Math.max(0, Math.ceil(ate / passo)));
}
