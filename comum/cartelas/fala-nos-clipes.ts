// Captions of what clips say, by the words that are heard in their file.

import { emPassagens, trechoNoClipe } from '../clipes.ts';
import { arredondar, limitar } from '../numeros.ts';
import { textoDe } from '../palavras.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { fimDoClipe, fimNoArquivo, type Trecho } from '../projeto/tempo.ts';
import type { Cartela, Clipe, Escrita, PalavraCronometrada } from '../projeto/tipos.ts';
import { palavrasPorCartela } from './da-fala.ts';
import { marcasDe } from './ditas.ts';
import { trocasPor } from './escritas.ts';
import { quemDizEm } from './no-clipe.ts';
import type { Fala } from './riscadas.ts';

/** What is said in a file, and the clips that play it. */
export type FalaNosClipes = Fala & {
  clipes: readonly Clipe[];
  /** Words of somebody else, whose own microphone says them louder. */
  deOutros?: ReadonlySet<PalavraCronometrada>;
};

/** The same, with nothing struck. */
export type PalavrasNosClipes = Pick<FalaNosClipes, 'palavras' | 'clipes'>;

export type CartelaDita = Pick<Cartela, 'texto' | 'inicio' | 'fim' | '_ditas' | '_ouvidaAos'>;
/** A word, and where the film says it. */
type Dita = Trecho & { clipe: Clipe; palavra: PalavraCronometrada };

const PALAVRAS_POR_CARTELA = 3;
/** Seconds that rounding may put between two pieces of one clip. */
const QUASE = 0.01;

/**
 * About three a card, as the film says them: what was cut out between two words parts no card. A sentence that was copied to
 * the start is said twice. What another person says ends a card. `escritas` is what somebody has written over the words.
 */
export function cartelasDaFala(
  { clipes, palavras: todas, mantidas, deOutros }: PalavrasNosClipes & Partial<FalaNosClipes>,
  escritas: readonly Escrita[] = [],
): CartelaDita[] {
  const palavras = mantidas ? todas.filter((_, i) => mantidas[i]) : todas;
  const trocadas = trocasPor(escritas, palavras);
  return emPassagens(clipes)
    .flatMap((passagem) => gruposNaPassagem({ palavras, clipes: passagem }))
    .map((grupo) =>
      grupo.flatMap(({ clipe, palavra }) => {
        const lidas = deOutros?.has(palavra) ? [] : (trocadas.get(palavra) ?? [palavra]);
        return lidas.map((lida) => ({ clipe, palavra: lida, ...ondeSeDiz(clipe, lida) }));
      }),
    )
    .flatMap((grupo) => (grupo.length ? cartelaDe(grupo) : []))
    .filter(({ inicio, fim }) => fim > inicio);
}

function gruposNaPassagem({ clipes, palavras }: PalavrasNosClipes): Dita[][] {
  const ditas = new Map(clipes.map((clipe): [Clipe, Dita[]] => [clipe, []]));
  const quemDiz = quemDizEm(clipes);
  for (const palavra of palavras) {
    const clipe = quemDiz({ inicio: palavra.de, fim: palavra.ate });
    if (clipe) ditas.get(clipe)?.push({ clipe, palavra, ...ondeSeDiz(clipe, palavra) });
  }
  const seguidas: Dita[][] = [];
  let anterior: Clipe | undefined;
  for (const clipe of clipes.toSorted(porInicio)) {
    const segue = anterior && !clipe.reverso && Math.abs(clipe.inicio - fimDoClipe(anterior)) < QUASE;
    if (segue) seguidas.at(-1)!.push(...ditas.get(clipe)!);
    else seguidas.push(ditas.get(clipe)!);
    anterior = clipe;
  }
  return seguidas.flatMap((ditas) => {
    const noFilme = ditas.map((dita) => ({
      texto: dita.palavra.texto,
      de: dita.inicio,
      ate: dita.fim,
      dita,
    }));
    return palavrasPorCartela(noFilme, PALAVRAS_POR_CARTELA).map((grupo) => grupo.map(({ dita }) => dita));
  });
}

function cartelaDe(ditas: readonly Dita[]): CartelaDita {
  const inicio = arredondar(Math.min(...ditas.map((dita) => dita.inicio)), 2);
  const fim = arredondar(Math.max(...ditas.map((dita) => dita.fim)), 2);
  const { clipe, palavra } = ditas.find((dita) => arredondar(dita.inicio, 2) === inicio)!;
  return {
    texto: textoDe(ditas.map((dita) => dita.palavra)),
    inicio,
    fim,
    _ditas: ditas.map((dita) => ({
      texto: dita.palavra.texto,
      ouvida: dita.palavra.texto.trimEnd(),
      aos: [dita.palavra.de, dita.palavra.ate] as const,
      ...marcasDe(dita.palavra),
      de: arredondar(Math.max(0, dita.inicio - inicio), 3),
      ate: arredondar(dita.fim - inicio, 3),
    })),
    // The clip may play only the rest of the word.
    _ouvidaAos: limitar(clipe.reverso ? palavra.ate : palavra.de, clipe.entrada, fimNoArquivo(clipe)),
  };
}

function ondeSeDiz(clipe: Clipe, { de, ate }: PalavraCronometrada): Trecho {
  return trechoNoClipe(clipe, { inicio: de, fim: ate });
}
