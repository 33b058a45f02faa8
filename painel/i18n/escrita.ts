// How each language writes what the page puts around its texts: colons, questions, counted things, decimals.

import { type Idioma, idiomaAtual } from './consulta.ts';

type Escrita = {
  /** Between a label and its value. */
  doisPontos: string;
  interrogacao: readonly [abre: string, fecha: string];
  pontoFinal: string;
  /** Between a number and what it counts: nothing where the language has counters. */
  antesDoNome: string;
  decimal: ',' | '.';
};

const PORTUGUES: Escrita = {
  doisPontos: ': ',
  interrogacao: ['', '?'],
  pontoFinal: '.',
  antesDoNome: ' ',
  decimal: ',',
};

/** What a language leaves out it writes as Portuguese does. */
const ESCRITAS: Partial<Record<Idioma, Partial<Escrita>>> = {
  en: { decimal: '.' },
  es: { interrogacao: ['¿', '?'] },
  fr: { doisPontos: '\u00a0: ', interrogacao: ['', '\u00a0?'] },
  ja: { doisPontos: '：', interrogacao: ['', '？'], pontoFinal: '。', antesDoNome: '', decimal: '.' },
  ko: { antesDoNome: '', decimal: '.' },
  zh: { doisPontos: '：', interrogacao: ['', '？'], pontoFinal: '。', decimal: '.' },
};

/** "Label: value". Both stand as they come. */
export function comRotulo(rotulo: string, valor: string): string {
  return `${rotulo}${escrita().doisPontos}${valor}`;
}

/** "3 clips". */
export function comNumero(quantos: number | string, nome: string): string {
  return `${quantos}${escrita().antesDoNome}${nome}`;
}

/** 1.5 is "1,5" in Portuguese. Decimals that are already text keep their zeros. */
export function comDecimais(valor: number | string): string {
  return String(valor).replace('.', escrita().decimal);
}

export function interrogacao(): readonly [abre: string, fecha: string] {
  return escrita().interrogacao;
}

export function pontoFinal(): string {
  return escrita().pontoFinal;
}

function escrita(): Escrita {
  return { ...PORTUGUES, ...ESCRITAS[idiomaAtual()] };
}
