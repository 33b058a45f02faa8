// Whisper also writes what is said in a language that nobody speaks there.

import { palavrasDe, semPontuacao } from '../palavras.ts';
import type { Cartela, PalavraCronometrada, Trilha } from '../projeto/tipos.ts';
import { ditasDe } from './ditas.ts';

type Ouvida = Pick<PalavraCronometrada, 'texto' | 'ouvida'>;

/** Fewer don't tell: they may all have been misheard. */
const POUCAS = 4;
/** Letters. Many languages share their shortest words. */
const CURTA = 3;
/** Of the words in one language, those in another write no more: names and numbers are the same in both. */
export const NOMES_E_NUMEROS = 1 / 3;

/**
 * The tracks on which the captions of a file are a translation: in another language than those of the first track. Nothing that
 * is written there is a correction of what is said.
 */
export function traducoesDe(trilhas: readonly Trilha[], arquivo: string): ReadonlySet<Trilha> {
  const legendasNa = ({ textos }: Trilha): Cartela[] =>
    textos.filter(({ _ouvidaEm }) => _ouvidaEm === arquivo);
  const [primeira, ...outras] = trilhas.filter((trilha) => legendasNa(trilha).length);
  return new Set(
    outras.filter((trilha) => noutraLingua([primeira!], arquivo, legendasNa(trilha).flatMap(ditasDe))),
  );
}

/** Whether these words of a file are in another language than its captions: what somebody has written over those is, too. */
export function noutraLingua(
  trilhas: readonly Trilha[],
  arquivo: string,
  palavras: readonly Ouvida[],
): boolean {
  const ditas = new Set(palavras.flatMap(formas));
  const legendadas = trilhas
    .map(({ textos }) => textos.filter(({ _ouvidaEm }) => _ouvidaEm === arquivo))
    .map((textos) => textos.flatMap(ditasDe).flatMap(formas))
    .filter(({ length }) => length >= POUCAS);
  return (
    legendadas.length > 0 &&
    ditas.size >= POUCAS &&
    legendadas.every((suas) => suas.filter((uma) => ditas.has(uma)).length < suas.length * NOMES_E_NUMEROS)
  );
}

function formas({ texto, ouvida = texto }: Ouvida): string[] {
  return palavrasDe(ouvida)
    .map((palavra) => semPontuacao(palavra.trimEnd()))
    .filter(({ length }) => length > CURTA);
}
