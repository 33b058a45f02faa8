// Breaks a cover's text into lines, and finds the largest type in which it fits.

import { comPrecosInteiros, juntarPalavras, palavrasDe } from '../../comum/palavras.ts';

/** The widths of a text, measured as the canvas will draw it. */
export type MedirEm = (texto: string, px: number) => number;

/** `apertado`: the text fits at no size, and stands in the smallest one all the same. */
export type Corpo = { px: number; linhas: string[]; apertado?: true };

/** From one line to the next, as a multiple of the type's size. */
export const PASSO_DA_LINHA = 1.16;

/** Each rung of the search is this much smaller than the one before. */
const DEGRAU = 2;
const LINHAS_NO_APERTO = 99;

/** Null for a text that doesn't fit. A word is never broken, so one that is too wide fits nowhere. */
export function quebrarLinhas(
  texto: string,
  medir: (texto: string) => number,
  larguraMax: number,
  maxLinhas: number,
): string[] | null {
  const linhas: string[] = [];
  for (const palavra of palavrasDe(comPrecosInteiros(texto))) {
    if (medir(palavra.trimEnd()) > larguraMax) return null;
    const junta = juntarPalavras([...linhas.slice(-1), palavra]);
    if (linhas.length && medir(junta.trimEnd()) <= larguraMax) linhas[linhas.length - 1] = junta;
    else if (linhas.push(palavra) > maxLinhas) return null;
  }
  return linhas.map((linha) => linha.trimEnd());
}

export function melhorCorpo(
  texto: string,
  medirEm: MedirEm,
  larguraMax: number,
  maxLinhas: number,
  teto: number,
  piso = 24,
  alturaMax = Number.POSITIVE_INFINITY,
): Corpo {
  const quebrarEm = (px: number, maximo: number): string[] | null =>
    quebrarLinhas(texto, (parte) => medirEm(parte, px), larguraMax, maximo);
  for (let px = Math.round(teto); px >= piso; px -= DEGRAU) {
    const linhas = quebrarEm(px, maxLinhas);
    if (linhas && linhas.length * px * PASSO_DA_LINHA <= alturaMax) return { px, linhas };
  }
  return { px: piso, linhas: quebrarEm(piso, LINHAS_NO_APERTO) ?? [texto], apertado: true };
}
