// Makes words of whisper's tokens.

import {
  comPrecosInteiros,
  escritaSemBrancos,
  fimDeFrase,
  juntarPalavras,
  palavrasDe,
} from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { segundosComuns } from './fala.ts';
import type { Segmento, Token } from './whisper.ts';

/** `[MÚSICA]`, `(risos)`, `*música*` and `♪`: what whisper notes about the sound. "f***" and "hotel 4*" are words. */
const ANOTACAO = /\[[^\]]*\]|\([^)]*\)|(?<!\S)\*(?=\p{L})[^*]*\*|[♪♫]+/gu;
const CONTROLE = /^\s*(?:\[_[A-Z]+_?\d*\]|<\|[^|]*\|>)\s*$/;
const DITO = /[\p{L}\p{N}%\p{Sc}]/u;

export function limparTexto(texto: string): string {
  return texto.replace(ANOTACAO, ' ').replace(/\s+/g, ' ').trim();
}

/** With whisper's plain times. */
export type PalavraOuvida = PalavraCronometrada & {
  /** The last second at which whisper's attention was at the word; null where it can't tell. */
  atencao: number | null;
};

export function agruparPalavras(segmentos: readonly Segmento[]): PalavraOuvida[] {
  const palavras: PalavraOuvida[] = [];
  for (const frase of frasesDe(segmentos)) {
    const novas = palavrasDaFrase(frase);
    const [anterior, seguinte] = [palavras.at(-1), novas[0]];
    if (anterior && seguinte) anterior.texto = fimDeFrase(anterior.texto, seguinte.texto);
    palavras.push(...novas);
  }
  return palavras;
}

/** Where blanks part the words, one may go on in the next segment. In other scripts each segment is a phrase. */
function frasesDe(segmentos: readonly Segmento[]): Token[][] {
  const frases: Token[][] = [];
  let anterior = '';
  for (const segmento of segmentos) {
    const ditos = semAnotacoes(segmento);
    const texto = juntar(ditos);
    // A closing mark belongs to the word before, also where whisper begins a segment with it.
    const continua = !escritaSemBrancos(anterior + texto) || /^\s*[\p{Pe}\p{Pf}\p{Po}]/u.test(texto);
    const frase = frases.at(-1);
    if (frase && continua) frase.push(...ditos);
    else frases.push(ditos);
    anterior = texto;
  }
  return frases;
}

function palavrasDaFrase(tokens: readonly Token[]): PalavraOuvida[] {
  const texto = prender(juntar(tokens));
  const lugares = lugaresDe(tokens);
  const palavras: { partes: string[]; tokens: Token[] }[] = [];
  let [fim, proximo] = [0, 0];
  for (const parte of palavrasDe(texto)) {
    const comeco = texto.indexOf(parte.trimEnd(), fim);
    fim = comeco + parte.trimEnd().length;
    // Without blanks, a word may begin inside a token: it is then one with the word before.
    if (lugares[proximo]?.lugar === comeco || !palavras.length) palavras.push({ partes: [], tokens: [] });
    const palavra = palavras.at(-1)!;
    palavra.partes.push(parte);
    for (; proximo < lugares.length && lugares[proximo]!.lugar < fim; proximo++)
      palavra.tokens.push(lugares[proximo]!.token);
  }
  return palavras.flatMap(({ partes, tokens }) => {
    const ditos = tokens.filter(({ text }) => DITO.test(text));
    const [primeiro, ultimo] = [ditos[0], ditos.at(-1)];
    if (!primeiro || !ultimo) return [];
    const atencao = ultimo.t_dtw < 0 ? null : ultimo.t_dtw / 100;
    return {
      texto: juntarPalavras(partes),
      de: primeiro.offsets.from / 1000,
      ate: ultimo.offsets.to / 1000,
      atencao,
    };
  });
}

/** The tokens of which something is said: not the marks alone. */
export function ditosDe(segmento: Segmento): Token[] {
  return semAnotacoes(segmento).filter(({ text }) => DITO.test(text));
}

/** Where in the joined text each token's first letter or mark stands. */
function lugaresDe(tokens: readonly Token[]): { token: Token; lugar: number }[] {
  let fim = 0;
  return tokens.flatMap((token) => {
    const brancos = token.text.length - token.text.trimStart().length;
    fim += token.text.length;
    return token.text.trim() ? { token, lugar: fim - token.text.length + brancos } : [];
  });
}

/**
 * Puts no-break spaces where a blank parts no words: between a sign of money and its number, and beside a mark that stands alone, as in French. Opening marks and dashes belong to the word behind them.
 */
function prender(texto: string): string {
  return comPrecosInteiros(texto)
    .replace(/(?<=^ ?[^\p{L}\p{N} ]+| [\p{Ps}\p{Pi}\p{Pd}¿¡]+) /gu, '\xa0')
    .replace(/ (?=[^\p{L}\p{N} ]+(?: |$))/gu, '\xa0');
}

const juntar = (tokens: readonly Token[]): string => tokens.map(({ text }) => text).join('');

/** Subtitles put what people say into quotation marks, and so does whisper at times, a whole segment each: nobody is quoted. */
function semAspas(tokens: Token[]): Token[] {
  if (!/^\s*"[^"]*"\s*$/.test(juntar(tokens))) return tokens;
  return tokens.map((token) => ({ ...token, text: token.text.replace('"', '') }));
}

/** An annotation may be cut into several tokens: it is found in the joined text. */
function semAnotacoes(segmento: Segmento): Token[] {
  const tokens = semAspas(segmento.tokens.filter(({ text }) => !CONTROLE.test(text)));
  const anotacoes = [...juntar(tokens).matchAll(ANOTACAO)].map(({ 0: dita, index }) => ({
    de: index,
    ate: index + dita.length,
  }));
  let de = 0;
  return tokens.filter(({ text }) => {
    const lugar = { de, ate: de + text.length };
    de = lugar.ate;
    return !anotacoes.some((anotacao) => segundosComuns(anotacao, lugar) > 0);
  });
}
