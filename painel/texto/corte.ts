// What the kept words leave of a clip, or of all clips that play the same talk.

import type { FalaOuvida } from '../../comum/api.ts';
import type { Fala } from '../../comum/cartelas.ts';
import { emAmbasAsListas, falaDosOutros, trechoNaTimeline, unidos } from '../../comum/clipes.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { ultimoAte } from '../../comum/por-segundo.ts';
import { type Clipe, emComum, fimNoArquivo, MENOR_CORTE, type Trecho } from '../../comum/projeto.ts';

/** What is said in a whole file. */
export type FalaDoArquivo = Fala & {
  comVoz?: FalaOuvida['comVoz'] | undefined;
  /** Where others are heard beside this file whom other microphones have recorded meanwhile. */
  outros?: readonly Trecho[];
  /** Where this file sounds itself; left out for a microphone, which hears the others faintly. */
  soa?: readonly Trecho[] | undefined;
};
export type FalaDoClipe = FalaDoArquivo & { clipe: Clipe };
/** With the clips of one track that play the file. */
export type FalaNaTrilha = FalaDoArquivo & { clipes: readonly Clipe[] };

/** What stays of a clip's file. */
export type CorteDeTexto = { clipe: Clipe; trechos: Trecho[] };

/** `n` clips; the others are seconds of the finished video. */
export type ResumoDoCorte = { n: number; soma: number; original: number; economia: number };

/** A stretch that goes. Only clips that play something of `com` lose it: the others have no part in it. */
type Saida = Trecho & { com: Trecho };

/** Seconds of a pause that stay beside a kept word, so that the cut doesn't clip its first and last sound. */
const FOLGA = 0.06;
const TRECHO_CURTO_DEMAIS = 0.08;
/** Seconds that rounding may take off a clip. */
const QUASE = 0.002;

/**
 * All of the clip but its struck words, each with the pauses beside it, and the silence at both ends of its file. Whoever
 * asks for many clips of one file finds out but once what goes.
 */
export function trechosLocais({ clipe, ...fala }: FalaDoClipe, saem = trechosQueSaem(fala)): Trecho[] {
  const janela = janelaDoClipeTexto(clipe, fala);
  const ficam: Trecho[] = [];
  let cursor = janela.inicio;
  for (const sai of [...saem.filter(({ com }) => emComum(com, janela) > 0), depoisDe(janela)]) {
    if (sai.fim <= cursor) continue;
    ficam.push({ inicio: arredondar(cursor, 3), fim: arredondar(Math.min(sai.inicio, janela.fim), 3) });
    cursor = sai.fim;
  }
  return ficam.filter(({ inicio, fim }) => arredondar(fim - inicio, 3) > TRECHO_CURTO_DEMAIS);
}

/** For each word, whether one of the clips plays most of it: the others were cut out or trimmed off. */
export function palavrasTocadas({ clipes, ...fala }: FalaNaTrilha): boolean[] {
  const tocados = unidos(clipes.map((clipe) => janelaDoClipeTexto(clipe, fala)));
  return fala.palavras.map(({ de, ate }) => {
    const meio = (de + ate) / 2;
    return meio <= (tocados[ultimoAte(tocados, meio, ({ inicio }) => inicio)]?.fim ?? -1);
  });
}

/** For the clips that lose something; one of which nothing stays has no stretches. */
export function cortesDeTexto(fala: FalaNaTrilha): CorteDeTexto[] {
  return clipesDepois(fala).filter(({ trechos: [primeiro, ...outros], janela }) => {
    const inteiro = primeiro && emComum(primeiro, janela) > janela.fim - janela.inicio - QUASE;
    return !inteiro || outros.length > 0;
  });
}

export function resumoDoCorte(falas: readonly FalaNaTrilha[]): ResumoDoCorte {
  const resumo = { n: 0, soma: 0, original: 0 };
  for (const fala of falas)
    for (const { clipe, trechos, janela } of clipesDepois(fala)) {
      resumo.n += trechos.length;
      resumo.original += duracaoTocada(clipe, janela);
      for (const trecho of trechos) resumo.soma += duracaoTocada(clipe, trecho);
    }
  return { ...resumo, economia: resumo.original - resumo.soma };
}

function clipesDepois({ clipes, ...fala }: FalaNaTrilha): (CorteDeTexto & { janela: Trecho })[] {
  const saem = trechosQueSaem(fala);
  return clipes.map((clipe) => ({
    clipe,
    janela: janelaDoClipeTexto(clipe, fala),
    trechos: trechosLocais({ ...fala, clipe }, saem),
  }));
}

/**
 * In seconds of the file, in order. Towards a pause the cut leaves a little of it; between words that follow closely,
 * it lies half way. A word that is struck at one end of the file takes all with it that lies beyond. What others say in a
 * pause stays, as a kept word does.
 */
function trechosQueSaem(fala: FalaDoArquivo): Saida[] {
  const { palavras, mantidas, comVoz } = comOsOutros(fala);
  const saem: Saida[] = [];
  for (let i = 0; i < palavras.length; i++) {
    if (mantidas[i]) continue;
    const [antes, primeira] = [palavras[i - 1], palavras[i]!];
    while (i + 1 < palavras.length && !mantidas[i + 1]) i++;
    const [ultima, depois] = [palavras[i]!, palavras[i + 1]];
    saem.push({
      inicio: antes ? Math.min(antes.ate + FOLGA, (antes.ate + primeira.de) / 2) : 0,
      fim: depois ? Math.max(depois.de - FOLGA, (ultima.ate + depois.de) / 2) : Number.POSITIVE_INFINITY,
      com: { inicio: primeira.de, fim: ultima.ate },
    });
  }
  // Beyond the outer words there may be speech that nobody wrote down.
  const [primeira, ultima] = [comVoz?.[0], comVoz?.at(-1)];
  if (!primeira || !ultima) return saem;
  const voz = {
    inicio: Math.min(primeira.de, palavras[0]!.de),
    fim: Math.max(ultima.ate, palavras.at(-1)!.ate),
  };
  if (mantidas[0]) saem.unshift({ inicio: 0, fim: voz.inicio - FOLGA, com: voz });
  if (mantidas.at(-1)) saem.push({ ...depoisDe({ ...voz, fim: voz.fim + FOLGA }), com: voz });
  return saem;
}

function comOsOutros(fala: FalaDoArquivo): FalaDoArquivo {
  const { palavras, mantidas, comVoz, outros = [] } = fala;
  const ditas = palavras.map((dita, i) => ({ ...dita, fica: mantidas[i]! }));
  const daqui = [...palavras, ...riscadasSemPalavras(fala)].sort((a, b) => a.de - b.de);
  for (const { inicio, fim } of falaDosOutros(outros, daqui))
    ditas.push({ texto: '', de: inicio, ate: fim, fica: 1 });
  ditas.sort((a, b) => a.de - b.de);
  return { palavras: ditas, mantidas: ditas.map(({ fica }) => fica), comVoz };
}

/** A far camera's transcript has holes: what sounds in one is struck with the words on both sides. */
function riscadasSemPalavras({ palavras, mantidas, soa = [] }: FalaDoArquivo): { de: number; ate: number }[] {
  const vaos = palavras
    .slice(1)
    .map(({ de }, i) => ({ inicio: palavras[i]!.ate, fim: de }))
    .filter((_, i) => !mantidas[i] && !mantidas[i + 1]);
  return emAmbasAsListas(soa, vaos).map(({ inicio, fim }) => ({ de: inicio, ate: fim }));
}

function depoisDe({ fim }: Trecho): Trecho {
  return { inicio: fim, fim: Number.POSITIVE_INFINITY };
}

function duracaoTocada(clipe: Clipe, trecho: Trecho): number {
  const { inicio, fim } = trechoNaTimeline(clipe, trecho);
  return Math.max(MENOR_CORTE, fim - inicio);
}

/** The clip's trim. A clip without an out point, whose file is not measured yet, ends with its last word. */
function janelaDoClipeTexto(clipe: Clipe, { palavras }: Fala): Trecho {
  const temFim = clipe.saida !== null || numero(clipe._duracaoArquivo) > 0;
  const fim = temFim ? fimNoArquivo(clipe) : (palavras.at(-1)?.ate ?? 0);
  return { inicio: clipe.entrada, fim: Math.max(fim, clipe.entrada + MENOR_CORTE) };
}
