// `--cortes`: the stretch of each clip that the film uses.

import { basename } from 'node:path';
import { recusar } from './recusa.ts';

/** As typed, and in seconds of the file; a null `saida` is its end. */
export type Corte = { texto: string; entrada: number; saida: number | null };

/** The length that a file tells and its last frame differ by a little. */
const FOLGA = 0.05;
/** Less than this before the end there is no frame left. */
const RESTO = 0.02;

/** One for each clip, in their order; an empty one is the whole clip. */
export function lerCortes(lista: string): Corte[] {
  const textos = lista ? lista.split(',').map((texto) => texto.trim()) : [];
  const forma = /^(\d+(?:\.\d+)?)(?::(\d+(?:\.\d+)?))?$/;
  recusar(
    textos
      .filter((texto) => texto && !forma.test(texto))
      .map((texto) => `--cortes: "${texto}" não é entrada:saida em segundos (ex.: 0:5.5)`),
  );
  return textos.map((texto) => {
    const [, entrada = 0, saida = null] = forma.exec(texto) ?? [];
    return { texto, entrada: Number(entrada), saida: saida === null ? null : Number(saida) };
  });
}

/** `duracoes` has the seconds of each file, 0 where it doesn't tell them. */
export function conferirCortes(
  cortes: readonly Corte[],
  clipes: readonly string[],
  duracoes: ReadonlyMap<string, number>,
): void {
  recusar(
    cortes.flatMap((corte, i) => {
      const clipe = clipes[i] ?? '';
      const { texto, entrada, saida } = corte;
      if (saida !== null && saida <= entrada)
        return [
          `--cortes=${texto}: a saída (${saida}) tem de ser MAIOR que a entrada (${entrada}) — escreva entrada:saida em segundos, ex.: 0:5.5`,
        ];
      const dura = duracoes.get(clipe) ?? 0;
      if (!texto || !dura || (entrada < dura - RESTO && (saida ?? 0) <= dura + FOLGA)) return [];
      return [
        `--cortes=${texto}: o clipe "${basename(clipe)}" tem só ${dura.toFixed(2)} s — use valores entre 0 e ${dura.toFixed(2)} (ex.: 0:${Math.min(dura, 5).toFixed(1)})`,
      ];
    }),
  );
}
