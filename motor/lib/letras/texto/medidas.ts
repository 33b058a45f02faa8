// Measures the words of a block of text in the font that will draw them.

import { medidasDoTitulo, quebrar } from '../../../../comum/legendas.ts';
import { juntarPalavras } from '../../../../comum/palavras.ts';
import { desenhador, medir } from '../desenhador.ts';
import { fonteParaTexto } from '../fontes.ts';

/** The words' widths and that of a blank, which has no drawn width of its own. */
export async function medirPalavras(
  fonte: string,
  tamanho: number,
  palavras: readonly string[],
): Promise<{ larguras: number[]; espaco: number }> {
  const larguras = await medir(fonte, tamanho, [...palavras, 'x x', 'xx']);
  const [separadas = 0, juntas = 0] = larguras.splice(-2);
  return { larguras, espaco: Math.max(0, separadas - juntas) };
}

/**
 * Counts how many lines a group of these words takes on the screen. Measures once; the function it
 * gives back is plain arithmetic, so that many groupings can be tried.
 */
export async function medidorDeLinhas(
  palavras: readonly string[],
  L: number,
  fator = 1,
  estilo = 'contorno',
  fonte: string | null = null,
): Promise<(grupo: readonly string[]) => number> {
  const { tamanho, larguraMaxima } = medidasDoTitulo(L, fator, estilo);
  const distintas = [...new Set(palavras.map((palavra) => palavra.trimEnd()))].filter(Boolean);
  const escolhida = await fonteParaTexto(distintas.join(' '), fonte);
  if (!escolhida || (await desenhador(escolhida.arquivo)).nome !== 'ffmpeg') {
    const larguraDeLetra = 0.56 * tamanho;
    return (grupo) => Math.max(1, Math.ceil((juntarPalavras(grupo).length * larguraDeLetra) / larguraMaxima));
  }
  const { larguras, espaco } = await medirPalavras(escolhida.arquivo, tamanho, distintas);
  const porPalavra = new Map(distintas.map((palavra, i) => [palavra, larguras[i]!]));
  return (grupo) => {
    const doGrupo = grupo.map((palavra) => porPalavra.get(palavra.trimEnd()) ?? 0);
    // Drawn smaller for the sake of a long word, more of the others stand on a line.
    return quebrar(grupo, doGrupo, espaco, Math.max(larguraMaxima, ...doGrupo)).length;
  };
}
