// The one line breaker: titles, caption cards and the preview all break at the same word, by measured
// widths and never by counting characters.

export type Linha = {
  /** Places of the line's words in the list that was given. */
  palavras: number[];
  /** The words and the gaps between them. */
  largura: number;
};

/**
 * The part of its size at which a whole text is drawn so that its widest word fits its line: 1 where all words do.
 */
export const reducaoParaCaber = (larguras: readonly number[], limite: number): number =>
  limite / Math.max(limite, ...larguras);

/** A text size in whole pixels, made smaller by `reducaoParaCaber`. */
export const reduzido = (tamanho: number, reducao: number): number =>
  Math.max(1, Math.floor(tamanho * reducao));

/**
 * Fills each line as far as `limite` allows; a word wider than that stands alone and is never split. `espaco` may
 * be a list with the gap before each word, and `comecos` are places of words that begin a line in any case.
 */
export function quebrarEmLinhas(
  larguras: readonly number[],
  espaco: number | readonly number[],
  limite: number,
  comecos: readonly number[] = [],
): Linha[] {
  const linhas: Linha[] = [];
  for (const [palavra, largura] of larguras.entries()) {
    const atual = linhas.at(-1);
    const vao = typeof espaco === 'number' ? espaco : espaco[palavra]!;
    if (atual && !comecos.includes(palavra) && atual.largura + vao + largura <= limite) {
      atual.palavras.push(palavra);
      atual.largura += vao + largura;
    } else {
      linhas.push({ palavras: [palavra], largura });
    }
  }
  return linhas;
}
