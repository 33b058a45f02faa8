// What the kept words make of a clip: the stretches that stay, how long they last, and captions.

import type { Fala } from '../../comum/corte-do-filme.ts';
import { arredondar, numero } from '../../comum/numeros.ts';
import { textoDe } from '../../comum/palavras.ts';
import { type Cartela, type Clipe, fimDoClipe, fimNoArquivo, type Trecho } from '../../comum/projeto.ts';
import { trechoNaTimeline } from '../../comum/trechos.ts';

/** With the words of the clip's whole file. */
export type FalaDoClipe = Fala & { clipe: Clipe };

/** `n` stretches; the others are seconds of the finished video. */
export type ResumoDoCorte = { n: number; soma: number; original: number; economia: number };

/** Seconds kept on each side of a stretch, so that the cut doesn't clip its first and last sound. */
const MARGEM = 0.06;
const TRECHO_CURTO_DEMAIS = 0.08;
const MENOR_CLIPE = 0.1;
const PALAVRAS_POR_CARTELA = 3;

/** Only a struck word ends a stretch: a pause between two kept words stays, however long it is. */
export function trechosLocais(fala: FalaDoClipe): Trecho[] {
  const trechos: Trecho[] = [];
  for (const [i, { de, ate }] of fala.palavras.entries()) {
    if (!fala.mantidas[i]) continue;
    const [inicio, fim] = [arredondar(de - MARGEM, 3), arredondar(ate + MARGEM, 3)];
    const anterior = trechos.at(-1);
    // Stretches whose margins meet become one, or the same sound would play twice.
    if (anterior && (fala.mantidas[i - 1] || inicio <= anterior.fim))
      anterior.fim = Math.max(anterior.fim, fim);
    else trechos.push({ inicio, fim });
  }
  const janela = janelaDoClipeTexto(fala);
  return trechos
    .map(({ inicio, fim }) => ({
      inicio: arredondar(Math.max(inicio, janela.inicio), 3),
      fim: arredondar(Math.min(fim, janela.fim), 3),
    }))
    .filter(({ inicio, fim }) => arredondar(fim - inicio, 3) > TRECHO_CURTO_DEMAIS);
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
