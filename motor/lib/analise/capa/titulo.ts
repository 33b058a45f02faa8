// A cover's title as the lines that are drawn.

import { emojisDe, quebrar, semAusentes } from '../../../../comum/legendas.ts';
import { comPrecosInteiros, escritaSemBrancos, palavrasDe } from '../../../../comum/palavras.ts';

const MAIS_LINHAS = 3;

/** FFmpeg has no colour fonts. */
export function limparTitulo(titulo: string): { texto: string; emojis: string[] } {
  const texto = semAusentes(titulo)
    .replace(/[ \t]{2,}/g, ' ')
    .trim();
  // An accent that was typed as a sign of its own would count as a character, and be drawn beside its letter.
  return { texto: texto.normalize('NFC'), emojis: emojisDe(titulo) };
}

/** In upper case. Refuses a title that needs more lines than a cover holds. */
export function linhasDoTitulo(texto: string, porLinha: number): string[] {
  const contando = (larga: number): string[] => quebrarPorLetras(texto.toUpperCase(), porLinha, larga);
  const folgadas = contando(2);
  const linhas = folgadas.length > MAIS_LINHAS ? contando(1) : folgadas;
  if (linhas.length > MAIS_LINHAS)
    throw new Error(
      `o título tem ${linhas.length} linhas neste formato (${porLinha} caracteres por linha) e a capa comporta ` +
        `${MAIS_LINHAS} — encurte para cerca de ${MAIS_LINHAS * porLinha} caracteres. Nada foi gerado.`,
    );
  return linhas;
}

/**
 * Not by measured widths: the size of the letters is chosen afterwards, to fit the lines. `larga` is what a Chinese
 * or Japanese letter counts, which is as wide as two others.
 */
function quebrarPorLetras(texto: string, porLinha: number, larga: number): string[] {
  const palavras = palavrasDe(comPrecosInteiros(texto));
  const tamanhos = palavras.map(
    (palavra) => palavra.trimEnd().length * (escritaSemBrancos(palavra) ? larga : 1),
  );
  return quebrar(palavras, tamanhos, 1, porLinha);
}
