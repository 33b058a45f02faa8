// The ruler: how much text a card may hold for how long, after the usual norms of subtitling.

import { quebrar } from '../../../../comum/legendas.ts';
import { arredondar, limitar } from '../../../../comum/numeros.ts';
import { juntarPalavras, palavrasDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';

export const LIMITES = {
  /** Characters a second. */
  cps: 20,
  /** Seconds. */
  durMin: 1,
  durMax: 7,
  /** Both as counted by characters and as drawn. */
  linhas: 2,
  colunas: 42,
} as const;

export type Limites = { readonly [limite in keyof typeof LIMITES]: number };

/** What the ruler reads of a card. */
export type Legivel = {
  texto: string;
  inicio: number;
  fim: number;
  /** Relative to the card's start. */
  palavras?: PalavraCronometrada[] | null;
  /** The same of a card that is drawn as a whole. */
  _ditas?: PalavraCronometrada[] | undefined;
  /** "rajada": a word or two at a time, felt as a rhythm more than read. */
  ritmo?: unknown;
  tamanho?: number;
  estilo?: string;
  fonte?: string;
};

/** How many lines these words take on the screen. */
export type ContarLinhas = (palavras: readonly string[]) => number;

export type Medida = {
  chars: number;
  dur: number;
  cps: number;
  linhas: number;
  maiorLinha: number;
  linhasTela: number | null;
  violacoes: string[];
};

/** Times are hundredths of a second, and their sums only nearly so. */
export const FOLGA = 0.0005;

export function medir(
  cartela: Legivel,
  { limites, linhasTela: contar }: { limites?: Partial<Limites>; linhasTela?: ContarLinhas } = {},
): Medida {
  const { cps: maxCps, durMin, durMax, linhas: maxLinhas, colunas } = { ...LIMITES, ...limites };
  const palavras = palavrasDe(cartela.texto);
  const chars = juntarPalavras(palavras).length;
  const dur = arredondar(cartela.fim - cartela.inicio, 3);
  const cps = dur > 0 ? arredondar(chars / dur, 2) : Number.POSITIVE_INFINITY;
  const comprimentos = linhasPorCaracteres(cartela.texto, colunas).map((linha) => linha.length);
  const linhas = comprimentos.length;
  const maiorLinha = Math.max(0, ...comprimentos);
  const linhasTela = contar ? contar(palavras) : null;
  const paraLer = !ehRajada(cartela);
  const violacoes = [
    paraLer && cps > maxCps + FOLGA && `cps ${cps.toFixed(1)} > ${maxCps}`,
    paraLer && dur < durMin - FOLGA && `curta ${dur.toFixed(2)}s < ${durMin}s`,
    dur > durMax + FOLGA && `longa ${dur.toFixed(2)}s > ${durMax}s`,
    linhas > maxLinhas && `${linhas} linhas > ${maxLinhas}`,
    maiorLinha > colunas && `linha de ${maiorLinha} > ${colunas} colunas`,
    linhasTela !== null && linhasTela > maxLinhas && `${linhasTela} linhas na tela > ${maxLinhas}`,
  ].filter((violacao) => violacao !== false);
  return { chars, dur, cps, linhas, maiorLinha, linhasTela, violacoes };
}

/** Fills each line as far as the columns allow; a longer word stands alone. */
export function linhasPorCaracteres(texto: string, colunas: number = LIMITES.colunas): string[] {
  return texto.split(/\r\n?|\n/).flatMap((parte) => {
    const palavras = palavrasDe(parte);
    const comprimentos = palavras.map((palavra) => palavra.trimEnd().length);
    return quebrar(palavras, comprimentos, 1, colunas);
  });
}

export function ehRajada({ ritmo }: Legivel): boolean {
  return ritmo === 'rajada';
}

/** The ruler as it lies on one list of cards. */
export type Regua = {
  limites: Limites;
  /** Seconds; no card is made to last beyond it. */
  limiteFim: number;
  /** Nor to begin before this one. */
  limiteInicio: number;
  contador(corpo: Legivel): ContarLinhas;
};

/** Could `base` hold this text for so long? */
export function cabe(regua: Regua, base: Legivel, texto: string, segundos: number): boolean {
  const { linhas: maxLinhas, colunas, durMax } = regua.limites;
  const linhas = linhasPorCaracteres(texto, colunas);
  return (
    segundos <= durMax + FOLGA &&
    linhas.length <= maxLinhas &&
    linhas.every((linha) => linha.length <= colunas) &&
    regua.contador(base)(palavrasDe(texto)) <= maxLinhas
  );
}

/** Seconds that it takes to read a text. */
export function tempoDeLeitura(texto: string, { cps, durMin }: Limites): number {
  const chars = juntarPalavras(palavrasDe(texto)).length;
  return Math.max(durMin, paraCima(chars / cps));
}

/** Seconds that a card needs, as far as a card may have them. */
export function tempoNecessario({ texto }: Legivel, limites: Limites): number {
  return limitar(tempoDeLeitura(texto, limites), limites.durMin, limites.durMax);
}

/** To whole hundredths, without taking the noise of a sum for one more. */
export const paraCima = (segundos: number): number => Math.ceil(segundos * 100 - 1e-6) / 100;
export const paraBaixo = (segundos: number): number => Math.floor(segundos * 100 + 1e-6) / 100;
