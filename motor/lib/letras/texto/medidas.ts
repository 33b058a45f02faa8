// How large a block of text is, where its lines break and where it stands in the frame. Both drawers
// and the readability rules of captions go by these numbers.

import { quebrarEmLinhas } from '../../../../comum/linhas.ts';
import { fonteParaTexto } from '../fontes.ts';
import { disponivel, medir } from '../texto-ff.ts';

/**
 * Where a block's middle stands, as a fraction of the frame's height. Not lower than this: the apps that
 * play short videos cover the bottom with texts and buttons of their own.
 */
export const ANCORA: ReadonlyMap<string, number> = new Map([
  ['topo', 0.13],
  ['centro', 0.5],
  ['baixo', 0.74],
]);

/** In pixels. */
export type Medidas = {
  tamanho: number;
  alturaLinha: number;
  contorno: number;
  /** Margin around the text inside the image. */
  respiro: number;
  larguraMaxima: number;
};

export function medidas(L: number, fator: number, estilo: string): Medidas {
  const tamanho = Math.max(14, Math.floor(L * 0.082 * fator));
  const contorno = Math.max(2, Math.floor(tamanho * 0.09));
  return {
    tamanho,
    alturaLinha: Math.floor(tamanho * 1.22),
    contorno,
    respiro: contorno * 3 + (estilo === 'caixa' ? Math.floor(tamanho * 0.34) : 0),
    larguraMaxima: L * 0.86,
  };
}

/** The words as lines of text, broken by their measured widths. */
export function quebrar(
  palavras: readonly string[],
  larguras: readonly number[],
  espaco: number,
  limite: number,
): string[] {
  return quebrarEmLinhas(larguras, espaco, limite).map((linha) =>
    linha.palavras.map((palavra) => palavras[palavra]).join(' '),
  );
}

/** An image's size with both sides even: odd ones leave a column of garbage at the edge of 4:2:0 video. */
export const ladoPar = (lado: number): number => lado + (lado % 2);

/** The top left corner of an image in the frame: centred, and clear of the upper and lower edge. */
export function colocar(
  imagem: { largura: number; altura: number },
  L: number,
  A: number,
  posicao: string,
): { x: number; y: number } {
  const margem = Math.floor(A * 0.03);
  const y = Math.floor(A * (ANCORA.get(posicao) ?? 0.5) - imagem.altura / 2);
  return {
    x: Math.floor((L - imagem.largura) / 2),
    y: Math.max(margem, Math.min(y, A - imagem.altura - margem)),
  };
}

export type LargurasDePalavras = { larguras: number[]; espaco: number; passoLinha: number };

/** The words' widths and that of a blank, which has no drawn width of its own. */
export async function medirPalavras(
  fonte: string,
  tamanho: number,
  palavras: readonly string[],
): Promise<LargurasDePalavras> {
  const { larguras, passoLinha } = await medir(fonte, tamanho, [...palavras, 'x x', 'xx']);
  const [separadas = 0, juntas = 0] = larguras.splice(-2);
  return { larguras, espaco: Math.max(0, separadas - juntas), passoLinha };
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
  const { tamanho, larguraMaxima } = medidas(L, fator, estilo);
  const distintas = [...new Set(palavras)].filter(Boolean);
  const escolhida = await fonteParaTexto(distintas.join(' '), fonte);
  if (!escolhida || !(await disponivel())) {
    const larguraDeLetra = 0.56 * tamanho;
    return (grupo) => Math.max(1, Math.ceil((grupo.join(' ').length * larguraDeLetra) / larguraMaxima));
  }
  const { larguras, espaco } = await medirPalavras(escolhida.arquivo, tamanho, distintas);
  const porPalavra = new Map(distintas.map((palavra, i) => [palavra, larguras[i]!]));
  return (grupo) =>
    quebrarEmLinhas(
      grupo.map((palavra) => porPalavra.get(palavra) ?? 0),
      espaco,
      larguraMaxima,
    ).length;
}
