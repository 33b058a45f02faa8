// What the kept words make of a clip: the stretches that stay, how long they last, and captions.

import type { FalaOuvida } from '../../comum/api.ts';
import type { Fala } from '../../comum/corte-do-filme.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { textoDe } from '../../comum/palavras.ts';
import { type Cartela, type Clipe, fimDoClipe, fimNoArquivo, type Trecho } from '../../comum/projeto.ts';
import { trechoNaTimeline } from '../../comum/trechos.ts';

/** With the words of the clip's whole file. */
export type FalaDoClipe = Fala & { clipe: Clipe; comVoz?: FalaOuvida['comVoz'] | undefined };

/** `n` stretches; the others are seconds of the finished video. */
export type ResumoDoCorte = { n: number; soma: number; original: number; economia: number };

/** Seconds of a pause that stay beside a kept word, so that the cut doesn't clip its first and last sound. */
const FOLGA = 0.06;
const TRECHO_CURTO_DEMAIS = 0.08;
const MENOR_CLIPE = 0.1;
const PALAVRAS_POR_CARTELA = 3;

/** All of the clip but its struck words, each with the pauses beside it, and the silence at both ends of its file. */
export function trechosLocais(fala: FalaDoClipe): Trecho[] {
  const { inicio, fim } = janelaDoClipeTexto(fala);
  const ficam: Trecho[] = [];
  let cursor = inicio;
  for (const sai of [...trechosQueSaem(fala), { inicio: fim, fim }]) {
    if (sai.fim <= inicio) continue;
    ficam.push({ inicio: arredondar(cursor, 3), fim: arredondar(Math.min(sai.inicio, fim), 3) });
    cursor = sai.fim;
  }
  return ficam.filter((trecho) => arredondar(trecho.fim - trecho.inicio, 3) > TRECHO_CURTO_DEMAIS);
}

/**
 * In seconds of the file, in order. Towards a pause the cut leaves a little of it; between words that follow closely,
 * it lies half way. A word that is struck at one end of the file takes all with it that lies beyond.
 */
function trechosQueSaem({ palavras, mantidas, comVoz }: FalaDoClipe): Trecho[] {
  const saem: Trecho[] = [];
  for (let i = 0; i < palavras.length; i++) {
    if (mantidas[i]) continue;
    const [antes, primeira] = [palavras[i - 1], palavras[i]!];
    while (i + 1 < palavras.length && !mantidas[i + 1]) i++;
    const [ultima, depois] = [palavras[i]!, palavras[i + 1]];
    saem.push({
      inicio: antes ? Math.min(antes.ate + FOLGA, (antes.ate + primeira.de) / 2) : 0,
      fim: depois ? Math.max(depois.de - FOLGA, (ultima.ate + depois.de) / 2) : Number.POSITIVE_INFINITY,
    });
  }
  // What nobody wrote down may still be speech.
  const [voz, fimDaVoz] = [comVoz?.[0], comVoz?.at(-1)];
  if (voz && mantidas[0]) saem.unshift({ inicio: 0, fim: Math.min(voz.de, palavras[0]!.de) - FOLGA });
  if (fimDaVoz && mantidas.at(-1))
    saem.push({
      inicio: Math.max(fimDaVoz.ate, palavras.at(-1)!.ate) + FOLGA,
      fim: Number.POSITIVE_INFINITY,
    });
  return saem;
}

export function resumoDoCorte(fala: FalaDoClipe): ResumoDoCorte {
  const duracao = (trecho: Trecho): number => {
    const { inicio, fim } = trechoNaTimeline(fala.clipe, trecho);
    return Math.max(MENOR_CLIPE, fim - inicio);
  };
  const trechos = trechosLocais(fala);
  const soma = trechos.reduce((total, trecho) => total + duracao(trecho), 0);
  const original = duracao(janelaDoClipeTexto(fala));
  return { n: trechos.length, soma, original, economia: original - soma };
}

/** The kept words inside the trim, in threes, timed against the clip where it lies now. */
export function cartelasDaFala({
  clipe,
  palavras,
  mantidas,
}: FalaDoClipe): Pick<Cartela, 'texto' | 'inicio' | 'fim' | '_ditas' | '_ouvidaAos'>[] {
  const saida = clipe.saida ?? Number.POSITIVE_INFINITY;
  // A word across the trim is said by the clip that plays its middle.
  const noAparo = (meio: number): boolean => clipe.entrada <= meio && meio < saida;
  const vivas = palavras.filter(({ de, ate }, i) => mantidas[i] && noAparo((de + ate) / 2));
  const acaba = fimDoClipe(clipe);
  const cartelas = [];
  for (let i = 0; i < vivas.length; i += PALAVRAS_POR_CARTELA) {
    const grupo = vivas.slice(i, i + PALAVRAS_POR_CARTELA);
    const [{ de }, { ate }] = [grupo[0]!, grupo.at(-1)!];
    const lugar = trechoNaTimeline(clipe, { inicio: de, fim: ate });
    const inicio = arredondar(Math.max(clipe.inicio, lugar.inicio), 2);
    const fim = arredondar(Math.min(acaba, lugar.fim), 2);
    const _ditas = grupo.map((dita) => {
      const dito = trechoNaTimeline(clipe, { inicio: dita.de, fim: dita.ate });
      return {
        texto: dita.texto,
        de: arredondar(Math.max(0, dito.inicio - inicio), 3),
        ate: arredondar(dito.fim - inicio, 3),
      };
    });
    if (fim > inicio)
      cartelas.push({ texto: textoDe(grupo), inicio, fim, _ditas, _ouvidaAos: clipe.reverso ? ate : de });
  }
  return cartelas;
}

/** The clip's trim. A clip without an out point, whose file is not measured yet, ends with its last word. */
function janelaDoClipeTexto({ clipe, palavras }: FalaDoClipe): Trecho {
  const temFim = clipe.saida !== null || numero(clipe._duracaoArquivo) > 0;
  const fim = temFim ? fimNoArquivo(clipe) : (palavras.at(-1)?.ate ?? 0);
  return { inicio: clipe.entrada, fim: Math.max(fim, clipe.entrada + MENOR_CLIPE) };
}
