// Finds words in a transcript: stray sounds, hesitations, and what the person searches for.

import { palavrasDe } from '../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../comum/projeto.ts';

/** Word indices, both included. */
export type Achado = { inicio: number; fim: number };

type Palavras = readonly PalavraCronometrada[];

const HESITACOES: ReadonlyMap<string, readonly string[]> = new Map([
  [
    'pt',
    ['é', 'éé', 'ééé', 'ah', 'ahn', 'ãh', 'hum', 'hã', 'né', 'tipo', 'assim', 'então', 'aí', 'tá', 'ok'],
  ],
  ['en', ['uh', 'um', 'uhm', 'er', 'ah', 'like', 'you know', 'so', 'right', 'okay']],
  ['es', ['eh', 'em', 'este', 'o sea', 'bueno', 'pues', 'vale', 'entonces']],
]);

/** A word with more than this many seconds of silence on both sides, and at most so many letters, is a stray. */
const ISOLADA = { silencio: 0.9, letras: 4 };

/** The indices of the coughs and filler sounds that recognition wrote down as a short word. */
export function palavrasIsoladas(palavras: Palavras): number[] {
  const separadas = (a?: PalavraCronometrada, b?: PalavraCronometrada): boolean =>
    !a || !b || b.de - a.ate > ISOLADA.silencio;
  return palavras.flatMap((palavra, i) => {
    const sozinha = separadas(palavras[i - 1], palavra) && separadas(palavra, palavras[i + 1]);
    return sozinha && palavra.texto.length <= ISOLADA.letras ? i : [];
  });
}

/**
 * The indices of the hesitations, by the list of one language only: "um" hesitates in English and counts in
 * Portuguese. Without a list for the language heard, the one that finds most wins, and the page's own in a tie.
 */
export function hesitacoes(
  palavras: Palavras,
  idiomaOuvido: string | undefined,
  idiomaDaPagina: string,
): number[] {
  const limpas = palavras.map(limpar);
  const doIdioma = (idioma: string): number[] => indicesNaLista(limpas, HESITACOES.get(idioma) ?? []);
  if (idiomaOuvido && HESITACOES.has(idiomaOuvido)) return doIdioma(idiomaOuvido);
  return [idiomaDaPagina, ...HESITACOES.keys()]
    .map(doIdioma)
    .reduce((melhor, outra) => (outra.length > melhor.length ? outra : melhor));
}

/** Wherever consecutive words contain the parts of the query, one each. Hits may overlap. */
export function acharNaFala(palavras: Palavras, termo: string): Achado[] {
  const partes = palavrasDe(termo.toLowerCase()).map((parte) => parte.trimEnd());
  if (!partes.length) return [];
  const limpas = palavras.map(limpar);
  return limpas.flatMap((_, inicio) =>
    partes.every((parte, k) => limpas[inicio + k]?.includes(parte))
      ? { inicio, fim: inicio + partes.length - 1 }
      : [],
  );
}

function limpar({ texto }: PalavraCronometrada): string {
  return texto.toLowerCase().replace(/[.,!?;:"'()]/g, '');
}

/** An entry of two words matches two consecutive ones. */
function indicesNaLista(limpas: readonly string[], lista: readonly string[]): number[] {
  return limpas.flatMap((limpa, i) => {
    const formas = [limpa, `${limpa} ${limpas[i + 1]}`, `${limpas[i - 1]} ${limpa}`];
    return formas.some((forma) => lista.includes(forma)) ? i : [];
  });
}
