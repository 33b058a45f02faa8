// The arithmetic of the chrome: the zoom bar's scale, the little shape of a format, a menu's place.

import { limitar } from '../../comum/numeros.ts';

export type Ponto = { x: number; y: number };
export type Caixa = { largura: number; altura: number };

/** Pixels a second at the two ends of the zoom bar. */
const ZOOM_TL = { min: 3, max: 600 } as const;
export const CURSO_DO_ZOOM = 1000;

/** What a menu keeps clear of every edge of the window. */
export const MARGEM_DO_MENU = 8;

const CONTORNO: Caixa = { largura: 96, altura: 56 };
const FORMA = { area: 620, larguraMaxima: 46, alturaMaxima: 30 } as const;

/** Logarithmic, because zoom is seen in ratios. */
export function escalaDaBarra(posicao: number): number {
  return ZOOM_TL.min * (ZOOM_TL.max / ZOOM_TL.min) ** (posicao / CURSO_DO_ZOOM);
}

/** Fitting an edit can leave the bar's range; the bar then rests at that end. */
export function barraDaEscala(escala: number): number {
  const fracao = Math.log(escala / ZOOM_TL.min) / Math.log(ZOOM_TL.max / ZOOM_TL.min);
  return limitar(Math.round(CURSO_DO_ZOOM * fracao), 0, CURSO_DO_ZOOM);
}

/** Every format gets the same area, so that 21:9 is no line and 9:16 no pole. */
export function formaDaProporcao(proporcao: number): Caixa {
  const altura = Math.round(Math.sqrt(FORMA.area / proporcao));
  return {
    largura: Math.min(Math.round(altura * proporcao), FORMA.larguraMaxima),
    altura: Math.min(altura, FORMA.alturaMaxima),
  };
}

/** Width over height as the format's name says it, "16:9" or "2.39:1"; upright for what says nothing. */
export function proporcaoNominal(formato: string): number {
  const [largura = 0, altura = 0] = formato.split(':').map(Number);
  return largura > 0 && altura > 0 ? largura / altura : 9 / 16;
}

/** The outline of a format, as large as fits a box that is wide enough for the widest. */
export function contornoDoFormato(formato: string): Caixa {
  const proporcao = proporcaoNominal(formato);
  const largura = Math.min(CONTORNO.largura, CONTORNO.altura * proporcao);
  return { largura: Math.round(largura), altura: Math.round(largura / proporcao) };
}

/** The top left corner nearest to the wanted one; where the menu can't fit, its start stays in view. */
export function cantoDoMenu(canto: Ponto, menu: Caixa, janela: Caixa): Ponto {
  const conter = (valor: number, folga: number) =>
    Math.round(Math.max(MARGEM_DO_MENU, Math.min(valor, folga - MARGEM_DO_MENU)));
  return {
    x: conter(canto.x, janela.largura - menu.largura),
    y: conter(canto.y, janela.altura - menu.altura),
  };
}
