// How large a text drawn as one block is, where its lines break and where it stands in the frame. The preview,
// the export and the readability rules of captions go by these numbers.

import { quebrarEmLinhas, reduzido } from '../linhas.ts';
import { juntarPalavras, temBranco } from '../palavras.ts';

/**
 * Where a block's middle stands, as a fraction of the frame's height. Not lower than this: the apps that
 * play short videos cover the bottom with texts and buttons of their own.
 */
export const ANCORA_DO_TITULO: ReadonlyMap<string, number> = new Map([
  ['topo', 0.13],
  ['centro', 0.5],
  ['baixo', 0.74],
]);

/** What stays free at the upper and lower edge, as a fraction of the frame's height. */
export const MARGEM_DO_TITULO = 0.03;

/** In pixels. */
export type MedidasDoTitulo = {
  tamanho: number;
  alturaLinha: number;
  contorno: number;
  /** Margin around the text inside the image. */
  respiro: number;
  larguraMaxima: number;
};

/** `reducao` comes from `reducaoParaCaber`. */
export function medidasDoTitulo(L: number, fator: number, estilo: string, reducao = 1): MedidasDoTitulo {
  const tamanho = reduzido(Math.max(14, Math.floor(L * 0.082 * fator)), reducao);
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
  const vaos = palavras.map((palavra, i) => (temBranco(palavras[i - 1] ?? '', palavra) ? espaco : 0));
  return quebrarEmLinhas(larguras, vaos, limite).map((linha) =>
    juntarPalavras(linha.palavras.map((palavra) => palavras[palavra]!)).trimEnd(),
  );
}

/** The top left corner of an image in the frame: centred, and clear of the upper and lower edge. */
export function colocarTitulo(
  imagem: { largura: number; altura: number },
  L: number,
  A: number,
  posicao: string,
): { x: number; y: number } {
  const margem = Math.floor(A * MARGEM_DO_TITULO);
  const y = Math.floor(A * (ANCORA_DO_TITULO.get(posicao) ?? 0.5) - imagem.altura / 2);
  return {
    x: Math.floor((L - imagem.largura) / 2),
    y: Math.max(margem, Math.min(y, A - imagem.altura - margem)),
  };
}
