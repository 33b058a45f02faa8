// Which lines a text that is drawn as one block has been given by whoever wrote it. Each is then broken by its width.

import { comPrecosInteiros, palavrasDe } from '../palavras.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { quebrar } from './medidas-do-titulo.ts';

/** Captions hold words that were heard, whoever made them, or came from an SRT file; most other cards were typed. */
export function ehLegenda(cartela: Cartela): boolean {
  const { origem, _ouvidaEm, palavras, _ditas } = cartela;
  if (escritaComoTitulo(cartela)) return false;
  return origem === 'legenda' || veioDeSrt(cartela) || Boolean(_ouvidaEm || (palavras ?? _ditas)?.length);
}

/** By "Título" or by an agent. Earlier agents have only named their call. */
export function escritaComoTitulo({ origem, pedido }: Cartela): boolean {
  return origem === 'titulo' || (!origem && Boolean(pedido));
}

/** Such a line may translate the captions of what is said, and is read along with them. */
export function veioDeSrt({ origem }: Cartela): boolean {
  return origem === 'srt';
}

/** The text with the line breaks that count: those of a caption were made for another width. */
export function textoEmLinhas(cartela: Cartela): string {
  return ehLegenda(cartela) ? cartela.texto.replace(QUEBRAS, ' ') : cartela.texto;
}

const QUEBRAS = /\r\n?|\n/g;

/** The words of each line. Blank lines at either end don't count. */
export function palavrasPorLinha(texto: string): string[][] {
  return texto
    .trim()
    .split(QUEBRAS)
    .map((linha) => palavrasDe(comPrecosInteiros(linha)));
}

/** The lines as they are drawn. `larguras` are those of all words, one line after the other. */
export function quebrarPorLinha(
  linhas: readonly (readonly string[])[],
  larguras: readonly number[],
  espaco: number,
  limite: number,
): string[] {
  const restam = [...larguras];
  return linhas.flatMap((palavras) =>
    palavras.length ? quebrar(palavras, restam.splice(0, palavras.length), espaco, limite) : '',
  );
}
