// What the film plays of the best stretches that were found in one of its files: whoever makes shorts of an edited talk wants none
// of what was cut out of it.

import type { CorteViral } from './api.ts';
import { quemDizEm } from './cartelas.ts';
import { criarTocados, type Microfones, type Tocado, trechoNaTimeline, unidos } from './clipes.ts';
import { clipesOuvidos } from './falas.ts';
import { arredondar } from './numeros.ts';
import { textoDe } from './palavras.ts';
import { contem, meioDe, type Projeto, type Trecho, trechoDoClipe } from './projeto.ts';

/** What a film plays of a file. */
export type FalaNoFilme = {
  tocados: (trecho: Trecho) => Tocado[];
  /** Whether what is said in the file is heard at this second of the film. */
  ouvida: (t: number) => boolean;
};

export type CorteNoFilme = CorteViral & { tocados: readonly Tocado[] };

/** Of the shortest cut that was asked for. Pauses that the film leaves out make one shorter, too. */
const MENOR_PARTE = 0.5;
/** As many as the analysis gives. */
const LETRAS = 400;

export function falaNoFilme(
  filme: Pick<Projeto, 'trilhas'>,
  caminho: string,
  microfones: Microfones,
): FalaNoFilme {
  const sons = clipesOuvidos(filme).filter(
    ({ clipe }) => clipe.caminho === caminho || microfones.has(clipe.caminho),
  );
  const trechos = unidos(sons.map(({ clipe }) => trechoDoClipe(clipe)));
  return {
    tocados: criarTocados(filme, caminho, microfones),
    // A single word may be muted. Who muted the whole talk has a song over it, and its words still make a short.
    ouvida: (t) => !trechos.length || trechos.some((trecho) => contem(trecho, t)),
  };
}

/** With the length and the words that are left. One of which too little is left for a short is none. */
export function cortesNoFilme(
  cortes: readonly CorteViral[],
  { tocados: tocadosEm, ouvida }: FalaNoFilme,
  minDur: number,
): CorteNoFilme[] {
  return cortes.flatMap((corte) => {
    const tocados = tocadosEm({ inicio: corte.de, fim: corte.ate });
    const dur = arredondar(
      noFilme(tocados).reduce((soma, { inicio, fim }) => soma + fim - inicio, 0),
      2,
    );
    const quemDiz = quemDizEm(
      tocados.map(({ clipe, trecho }) => ({
        ...clipe,
        entrada: trecho.inicio,
        saida: trecho.fim,
        toca: clipe,
      })),
    );
    const palavras = corte.palavras.filter(({ de, ate }) => {
      const dita = { inicio: de, fim: ate };
      const clipe = quemDiz(dita)?.toca;
      return clipe && ouvida(meioDe(trechoNaTimeline(clipe, dita)));
    });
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
