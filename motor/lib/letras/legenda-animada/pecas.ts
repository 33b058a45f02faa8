// What caption layers are put together from: an image on the point where it is centred, and the filters
// and expressions that move it.

import { arredondar } from '../../../../comum/numeros.ts';
import { curto } from '../../programas/grafo.ts';
import { tamanhoComFolga } from '../sfx-legenda.ts';
import type { Camada } from './camadas.ts';

/** Part of every image's key: goes up when the rules of drawing change, so that no card shows two kinds. */
export const VERSAO_DO_DESENHO = 4;

export type Tamanho = { largura: number; altura: number };

/** What a layer does besides lying on its centre for its time. */
export type Movimento = Partial<Camada> & {
  /** Ways from the centre: expressions that begin with their sign. */
  dx?: string;
  dy?: string;
};

/** The overlay asks for the image's size on every frame, so it may grow there and stay centred. */
export function centrada(
  { cx, cy, de, ate }: { cx: number; cy: number; de: number; ate: number },
  { arquivo, largura, altura }: Tamanho & { arquivo: string },
  { dx = '', dy = '', ...outros }: Movimento = {},
): Camada {
  const lugar = { x: `${breve(cx)}-w/2${dx}`, y: `${breve(cy)}-h/2${dy}` };
  return { imagem: arquivo, largura, altura, de, ate, ...lugar, ...outros };
}

/** A number inside an expression: three decimals at most. */
export const breve = (valor: number): string => curto(arredondar(valor, 3));

export const vezes = (fator: string): { w: string; h: string } => ({
  w: `iw*(${fator})`,
  h: `ih*(${fator})`,
});

/** Turns an image by `angulo`, an expression in degrees that stays within `graus`; `depois` follows. */
export function inclinar(
  { largura, altura }: Tamanho,
  graus: number,
  angulo: string,
  ...depois: string[]
): Tamanho & { filtros: string[] } {
  const { L, A } = tamanhoComFolga(graus, largura, altura);
  const [x, y] = [Math.round((L - largura) / 2), Math.round((A - altura) / 2)];
  const girar = `rotate=a='(${angulo})*PI/180':c=none:ow=iw:oh=ih`;
  const filtros = [`pad=${L}:${A}:${x}:${y}:color=0x00000000`, girar, ...depois];
  return { largura: L, altura: A, filtros };
}
