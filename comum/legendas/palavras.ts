// The one reader of word timings: which word is lit when.

import { arredondar, ENCOSTADO, numero } from '../numeros.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';
import { acendePalavras } from './estilos.ts';
import { escritaComoTitulo, palavrasPorLinha, textoEmLinhas } from './texto-do-titulo.ts';

export type Janela = {
  /** Seconds of the timeline: lit from `de` on, no longer at `ate`. */
  de: number;
  ate: number;
  /** How long the word is being spoken. */
  dita: number;
};

/** Seconds that a word needs to be seen at all. */
export const MINIMO_POR_PALAVRA = 0.06;

/** How long the last word stays lit after it was spoken. */
const SOBRA = 0.25;

type Tempos = Pick<Cartela, 'inicio' | 'fim' | '_cedeu'>;

/** When a card would be shown if it hadn't given way to another one. */
export function inteira({ inicio, fim, _cedeu }: Tempos): Trecho {
  const cedeu = (agora: number, deixada: number): boolean => Math.abs(deixada - agora) <= ENCOSTADO;
  return {
    inicio: _cedeu && cedeu(inicio, _cedeu.inicio) ? _cedeu.de : inicio,
    fim: _cedeu && cedeu(fim, _cedeu.fim) ? _cedeu.ate : fim,
  };
}

/**
 * A word stays lit until the next one starts, the last one until the card's end at most. One that begins behind that is
 * never lit, but a card that gave way to another one shows all of its words.
 */
export function janelas(cartela: Tempos & Pick<Cartela, 'palavras' | '_aparada'>): Janela[] {
  const { inicio, fim, palavras, _aparada } = cartela;
  const lista = palavras ?? [];
  const ini = numero(inicio);
  const cedeu = !_aparada && inteira(cartela).fim > fim;
  const acabaAntes = cedeu && ini + (lista.at(-1)?.de ?? 0) >= fim;
  const comecos = lista.map(({ de }, i) => {
    const ultimoInstante = acabaAntes ? fim - ini - (lista.length - i) * MINIMO_POR_PALAVRA : de;
    return Math.max(0, Math.min(de, ultimoInstante));
  });
  return lista.map((palavra, i) => {
    const de = arredondar(ini + comecos[i]!, 3);
    const solta = ini + Math.max(0, comecos[i + 1] ?? palavra.ate + SOBRA);
    const ate = arredondar(Math.min(solta, numero(fim, solta)), 3);
    const dita = Math.max(0.08, Math.min(ate - de, palavra.ate - palavra.de || 0.3));
    return { de, ate, dita: arredondar(dita, 3) };
  });
}

/** Shares a time among words by their length. */
export function repartir(textos: readonly string[], de: number, ate: number): PalavraCronometrada[] {
  const total = textos.join('').length;
  const em = (letras: number): number => arredondar(de + ((ate - de) * letras) / total, 3);
  let letras = 0;
  return textos.map((texto) => {
    letras += texto.length;
    return { texto, de: em(letras - texto.length), ate: em(letras) };
  });
}

/**
 * The card with the words that light up on it. Those that nobody says are read one after the other over all of its time, in the
 * lines that were typed. A title isn't put in capitals, as captions are.
 */
export function comPalavrasAcesas(cartela: Cartela): Cartela {
  if (cartela.palavras?.length || !acendePalavras(cartela.animacao)) return cartela;
  const linhas = palavrasPorLinha(textoEmLinhas(cartela)).filter(({ length }) => length);
  const textos = linhas.flat().map((palavra) => palavra.trimEnd());
  const abrem = linhas.flatMap((linha) => linha.map((_, i) => i === 0));
  const palavras = repartir(textos, 0, cartela.fim - cartela.inicio).map(
    (palavra, i): PalavraCronometrada => (i && abrem[i] ? { ...palavra, abreLinha: true } : palavra),
  );
  return { ...cartela, palavras, maiusculas: cartela.maiusculas && !escritaComoTitulo(cartela) };
}

/** The places of the words with which somebody has begun a line. */
export function comecosDeLinha({ palavras }: Pick<Cartela, 'palavras'>): number[] {
  return (palavras ?? []).flatMap(({ abreLinha }, i) => (abreLinha ? i : []));
}
