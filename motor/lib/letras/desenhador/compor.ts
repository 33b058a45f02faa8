// Puts a line of text together from stretches that each one font draws.

import { lugaresNaLinha } from '../../../../comum/direcao.ts';
import { dividirPorFonte, type Trecho } from '../fontes.ts';
import type { Desenhador } from './tipos.ts';

/**
 * The place x counts from the left edge of whatever the piece is part of, first its word and then
 * the line.
 */
type Pedaco = { texto: string; fonte: string; x: number };
type Composto = { largura: number; pedacos: Pedaco[] };

export async function compor(
  com: Desenhador,
  texto: string,
  fonte: string,
  tamanho: number,
): Promise<Composto> {
  const { trechos } = await dividirPorFonte(texto, fonte);
  // A text that needs a single font, or is empty, takes no division into words.
  if (trechos.length < 2) return ladoALado(com, trechos, tamanho);
  // Word by word, since a line may run from the right: there, marks belong to their own word.
  const [separadas = 0, juntas = 0] = await Promise.all(
    ['x x', 'xx'].map((regua) => com.larguraDe(fonte, tamanho, regua)),
  );
  const palavras = await Promise.all(
    texto.split(' ').map(async (palavra) => {
      // Each word is divided anew, so a stretch never reaches across a space.
      const { trechos: daPalavra } = await dividirPorFonte(palavra, fonte);
      return { texto: palavra, ...(await ladoALado(com, daPalavra, tamanho)) };
    }),
  );
  // The width of a space is what it adds between two letters: if "x x" measures 30 and "xx" 22,
  // the gap is 8.
  return juntar(palavras, separadas - juntas);
}

async function ladoALado(com: Desenhador, trechos: readonly Trecho[], tamanho: number): Promise<Composto> {
  const partes = await Promise.all(
    trechos.map(async ({ texto, arquivo }) => ({
      texto,
      pedacos: [{ texto, fonte: arquivo, x: 0 }],
      largura: await com.larguraDe(arquivo, tamanho, texto),
    })),
  );
  // Stretches of one word touch, so they get no gap.
  return juntar(partes, 0);
}

/**
 * Serves both levels: stretches into a word, then words into a line. Pieces keep the order of the
 * text, and only their x tells where they stand.
 */
function juntar(partes: readonly (Composto & { texto: string })[], espaco: number): Composto {
  const textos = partes.map(({ texto }) => texto);
  const larguras = partes.map(({ largura }) => largura);
  const xs = lugaresNaLinha([...partes.keys()], { textos, larguras }, espaco);
  // Starting at minus one gap leaves gaps only between the parts: widths 40 and 60 with a gap of 8
  // give 108. No parts give 0.
  return {
    largura: larguras.reduce((soma, largura) => soma + largura + espaco, partes.length ? -espaco : 0),
    pedacos: partes.flatMap(({ pedacos }, i) =>
      pedacos.map((pedaco) => ({ ...pedaco, x: pedaco.x + xs[i]! })),
    ),
  };
}
