// When each word of a card is said, and how cards are made anew from such words without losing that.

import { comDitas, ditasDe, MENOR_PALAVRA } from '../../../../comum/cartelas.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { juntarPalavras, palavrasDe, textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import type { Legivel } from './regua.ts';

export type Falas = {
  /** In the time of the cards, not of one card. */
  palavras: PalavraCronometrada[];
  /** Whether the times were heard; otherwise they are shared out by the length of the words. */
  reais: boolean;
};

export function falasDe(cartela: Legivel): Falas {
  const ouvidas = palavrasOuvidas(cartela);
  return { palavras: ouvidas ?? palavrasEstimadas(cartela), reais: ouvidas !== null };
}

export function juntar(a: Falas, b: Falas): Falas {
  return { palavras: [...a.palavras, ...b.palavras], reais: a.reais && b.reais };
}

/** Null when the card has no timings, or its text was changed since they were made. */
function palavrasOuvidas(cartela: Legivel): PalavraCronometrada[] | null {
  const { texto, inicio } = cartela;
  const escritas = palavrasDe(texto);
  const ouvidas = ditasDe(cartela);
  const ditas = ouvidas.flatMap((palavra) => palavrasDe(palavra.texto));
  if (!ditas.length || semCaixa(ditas) !== semCaixa(escritas)) return null;
  return ouvidas.map((palavra) => ({
    ...palavra,
    // As the card writes it. A taught name such as "São Paulo" is heard as one word.
    texto: juntarPalavras(escritas.splice(0, palavrasDe(palavra.texto).length)),
    de: inicio + palavra.de,
    ate: inicio + palavra.ate,
  }));
}

/** In capitals: a card that shows them holds "STRASSE" where "Straße" was heard. */
function semCaixa(palavras: readonly string[]): string {
  return palavras
    .map((palavra) => palavra.trimEnd())
    .join(' ')
    .toUpperCase();
}

function palavrasEstimadas({ texto, inicio, fim }: Legivel): PalavraCronometrada[] {
  const palavras = palavrasDe(texto);
  const porLetra = (fim - inicio) / (palavras.join(' ').length + 1);
  let letras = 0;
  return palavras.map((palavra) => {
    const de = inicio + letras * porLetra;
    letras += palavra.length + 1;
    return { texto: palavra, de, ate: inicio + (letras - 1) * porLetra };
  });
}

/** A card like `base` that holds these words. */
export function cartelaCom<C extends Legivel>(base: C, falas: Falas, de: number, ate: number): C {
  const inicio = arredondar(de, 2);
  const palavras = falas.reais ? falas.palavras.map((palavra) => aPartirDe(palavra, inicio)) : null;
  return {
    ...base,
    texto: textoDe(falas.palavras),
    inicio,
    fim: arredondar(ate, 2),
    ...comDitas(base, palavras),
  };
}

/** The words stay where they were said. */
export function moverInicio<C extends Legivel>(cartela: C, segundos: number): C {
  const ditas = ditasDe(cartela).map((dita) => aPartirDe(dita, segundos));
  return {
    ...cartela,
    inicio: arredondar(cartela.inicio + segundos, 2),
    ...(ditas.length && comDitas(cartela, ditas)),
  };
}

/** Takes time from the end of a card, and with it from the words said there. */
export function encurtar<C extends Legivel>(cartela: C, segundos: number): C {
  const fim = arredondar(cartela.fim - segundos, 2);
  const ditas = ditasDe(cartela).map((dita) => terminarAte(dita, fim - cartela.inicio));
  return { ...cartela, fim, ...(ditas.length && comDitas(cartela, ditas)) };
}

function aPartirDe({ de, ate, ...palavra }: PalavraCronometrada, inicio: number): PalavraCronometrada {
  return {
    ...palavra,
    texto: palavra.texto.trimEnd(),
    de: arredondar(Math.max(0, de - inicio), 3),
    ate: arredondar(Math.max(MENOR_PALAVRA, ate - inicio), 3),
  };
}

function terminarAte({ de, ate, ...palavra }: PalavraCronometrada, fim: number): PalavraCronometrada {
  return {
    ...palavra,
    de: arredondar(Math.min(de, fim - MENOR_PALAVRA), 3),
    ate: arredondar(Math.min(ate, fim), 3),
  };
}
