// What the film plays of the best stretches that were found in one of its files: whoever makes shorts of an edited talk wants none
// of what was cut out of it.

import type { CorteViral } from './api.ts';
import { quemDizEm } from './cartelas.ts';
import { type Tocado, trechoNaTimeline, unidos } from './clipes.ts';
import { arredondar } from './numeros.ts';
import { textoDe } from './palavras.ts';
import type { Clipe, Trecho } from './projeto.ts';

export type CorteNoFilme = CorteViral & { tocados: readonly Tocado[] };

/** Of the shortest cut that was asked for. Pauses that the film leaves out make one shorter, too. */
const MENOR_PARTE = 0.5;
/** As many as the analysis gives. */
const LETRAS = 400;

/** With the length and the words that are left. One of which too little is left for a short is none. */
export function cortesNoFilme(
  cortes: readonly CorteViral[],
  tocadosEm: (trecho: Trecho) => Tocado[],
  minDur: number,
): CorteNoFilme[] {
  return cortes.flatMap((corte) => {
    const tocados = tocadosEm({ inicio: corte.de, fim: corte.ate });
    const dur = arredondar(
      noFilme(tocados).reduce((soma, { inicio, fim }) => soma + fim - inicio, 0),
      2,
    );
    const quemDiz = quemDizEm(tocados.map(pedacoDe));
    const palavras = corte.palavras.filter(({ de, ate }) => quemDiz({ inicio: de, fim: ate }));
    if (!palavras.length || dur < MENOR_PARTE * Math.min(corte.dur, minDur)) return [];
    const inteiro = palavras.length === corte.palavras.length;
    const texto = inteiro ? corte.texto : textoDe(palavras).slice(0, LETRAS);
    return { ...corte, dur, texto, palavras, tocados };
  });
}

/** The seconds of the film in which these are played. */
export function noFilme(tocados: readonly Tocado[]): Trecho[] {
  return unidos(tocados.map(({ clipe, trecho }) => trechoNaTimeline(clipe, trecho)));
}

function pedacoDe({ clipe, trecho }: Tocado): Clipe {
  return { ...clipe, entrada: trecho.inicio, saida: trecho.fim };
}
