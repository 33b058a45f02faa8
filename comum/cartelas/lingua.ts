// Whisper also writes what is said in a language that nobody speaks there.

import { clipesDoArquivo } from '../clipes.ts';
import { veioDeSrt } from '../legendas.ts';
import { palavrasDe, semPontuacao } from '../palavras.ts';
import { porSegundo } from '../por-segundo.ts';
import { emComum, trechoDoClipe } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada, Trilha } from '../projeto/tipos.ts';
import { ditasDe } from './ditas.ts';
import { legendasDaFala } from './visual.ts';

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

/**
 * The lines of a subtitle file that translate what is said here. All of them tell it together: a single one may hold nothing but names
 * and numbers.
 */
export function linhasTraduzidas(
  trilhas: readonly Trilha[],
  arquivo: string,
  palavras: readonly Ouvida[],
): ReadonlySet<Cartela> {
  const filme = { trilhas: [...trilhas] };
  const deSrt = trilhas.flatMap(({ textos }) => textos.filter(veioDeSrt));
  if (!deSrt.length) return new Set();
  const daFala = legendasDaFala(filme);
  const em = porSegundo([...daFala, ...clipesDoArquivo(filme, arquivo).map(trechoDoClipe)]);
  const linhas = deSrt.filter((uma) => em(uma.inicio, uma.fim).some((outra) => emComum(uma, outra) > 0));
  const ditas = new Set([...palavras, ...daFala.flatMap(ditasDe)].flatMap(formas));
  const escritas = linhas.flatMap(formas);
  const iguais = escritas.filter((uma) => ditas.has(uma));
  return new Set(iguais.length < escritas.length * NOMES_E_NUMEROS ? linhas : []);
}

function formas({ texto, ouvida = texto }: Ouvida): string[] {
  return palavrasDe(ouvida)
    .map((palavra) => semPontuacao(palavra.trimEnd()))
    .filter(({ length }) => length > CURTA);
}
