// What the entrances of words have in common: the word in its active look, and the filters that reveal it.

import { expressoes } from '../../sfx-legenda.ts';
import { type Camada, entreQuadros } from '../camadas.ts';
import { breve, centrada, type Movimento, type Tamanho } from '../pecas.ts';
import type { Cena, PalavraEmCena } from './cena.ts';
import type { ImagemDePalavra, PedidoDeImagem } from './imagens.ts';

/** An image to draw, and the layer that it becomes once it is drawn and every word has its place. */
export type Peca = {
  pedido: PedidoDeImagem;
  /** `todas` are the images of all pieces of the word. */
  camada: (imagem: ImagemDePalavra, palavra: PalavraEmCena, todas: readonly ImagemDePalavra[]) => Camada;
};

export type Mover = (imagem: ImagemDePalavra, palavra: PalavraEmCena, cena: Cena) => Movimento;

/** The word in its active look. */
export const acesa = (texto: string, cena: Cena, mover: Mover = () => ({})): Peca => ({
  pedido: cena.ativa(texto),
  camada: (imagem, palavra) =>
    comEfeito(centrada(palavra, imagem, mover(imagem, palavra, cena)), imagem, palavra, cena),
});

/** Moves the layer by the card's effect, as an image of that size. Here no effect turns or zooms. */
export function comEfeito(
  camada: Camada,
  { largura, altura }: Tamanho,
  { de }: PalavraEmCena,
  { cartela }: Cena,
): Camada {
  const { x, y } = expressoes(cartela.sfx, { px: camada.x, py: camada.y, CL: largura, CA: altura, de });
  return { ...camada, x, y };
}

export const surgir = (dura: number): string => `fade=t=in:st=0:d=${dura}:alpha=1`;

/**
 * Shows the image through a window of `largura` pixels, whose left edge moves over it. The filter that cuts
 * and the overlay that keeps the letters in place have clocks of their own and must agree to the pixel: the
 * way goes by whole frames, and by the pairs of pixels that an overlay on 4:2:0 video can take.
 */
export function porJanela(
  imagem: Tamanho,
  largura: number,
  esquerda: (t: string) => string,
  { de, fps }: { de: number; fps: number },
): Movimento {
  const em = (relogio: string): string =>
    `2*floor((${esquerda(`((floor(${relogio}*${fps}+0.005)+0.5)/${fps})`)})/2)`;
  return {
    largura,
    filtros: [
      `pad=iw+${2 * largura}:ih:${largura}:0:color=0x00000000`,
      `crop=${largura}:ih:'${largura}+${em('t')}':0`,
    ],
    dx: `+w/2-${imagem.largura / 2}+${em(`(t-${breve(entreQuadros(de, fps))})`)}`,
  };
}

/** Shows only the pixels for which `condicao` holds, and all of them after `dura` seconds. */
export const mostrar = (condicao: string, dura: number): string =>
  opacidade(`if(${condicao},alpha(X,Y),0)`, dura);

/** This filter works out every single pixel, so it rests as soon as nothing changes any more. */
export const opacidade = (alfa: string, dura: number): string =>
  `geq=r='r(X,Y)':g='g(X,Y)':b='b(X,Y)':a='${alfa}':enable='lt(t,${breve(dura)})'`;
