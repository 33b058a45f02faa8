// Draws texts onto transparent images: by FFmpeg's text filter or, in builds without it, by Python with Pillow.
// Both get the same stretches of text in the same places.

import { compor } from './desenhador/compor.ts';
import type { Desenhador, Escrita, Item, Tela } from './desenhador/tipos.ts';
import { PILLOW } from './pillow.ts';
import { disponivel, FFMPEG } from './texto-ff.ts';

export type { Desenhador, Escrita, Fundo, Item } from './desenhador/tipos.ts';

/** FFmpeg where its build has the text filter, unless QUOBRIN_TEXTO names one. Only Pillow has a font of its own. */
export async function desenhador(fonte: string): Promise<Desenhador> {
  const pedido = process.env.QUOBRIN_TEXTO;
  if (!fonte || pedido === 'pillow') return PILLOW;
  return pedido === 'ffmpeg' || (await disponivel()) ? FFMPEG : PILLOW;
}

/** The widths of texts that `fonte` draws, with others for the letters that it lacks. */
export async function medir(fonte: string, tamanho: number, textos: readonly string[]): Promise<number[]> {
  const com = await desenhador(fonte);
  const compostos = await Promise.all(textos.map((texto) => compor(com, texto, fonte, tamanho)));
  return compostos.map(({ largura }) => largura);
}

/** The height of a capital without an accent. */
export async function medirMaiuscula(fonte: string, tamanho: number): Promise<number> {
  return (await desenhador(fonte)).maiuscula(fonte, tamanho);
}

/** Texts that each have their own look, on one canvas. */
export async function desenhar({
  itens,
  ...imagem
}: Tela & { destino: string; itens: readonly Item[] }): Promise<void> {
  const com = await desenhador(itens[0]?.fonte ?? '');
  const fundos = itens.flatMap(({ fundo }) => fundo ?? []);
  await com.pintar({ ...imagem, fundos, escritas: await escrever(com, itens) });
}

/** What stands where, in one font each. */
export async function escrever(com: Desenhador, itens: readonly Item[]): Promise<Escrita[]> {
  const escritas = await Promise.all(
    itens.map(async ({ fundo, texto, x, y, ...item }): Promise<Escrita[]> => {
      if (!texto.trim()) return [];
      const [{ pedacos }, maiuscula] = await Promise.all([
        compor(com, texto, item.fonte, item.tamanho),
        com.maiuscula(item.fonte, item.tamanho),
      ]);
      const base = Math.round(y) + maiuscula;
      const postos = pedacos.map((pedaco) => ({ ...item, ...pedaco, x: Math.round(x + pedaco.x), base }));
      if (postos.length < 2 || !item.borda) return postos;
      // Once more on top: the outline of each lies over the letters of its neighbours.
      return [...postos, ...postos.map(({ borda, sombra, ...letras }) => letras)];
    }),
  );
  return escritas.flat();
}
