// What each platform draws over a cover, and where a title is best kept out of its way.

import type { FormatoDeCapa, PosicaoDoTitulo } from '../../comum/capa.ts';
import { chave } from '../i18n.ts';

/** In pixels, or as fractions of the cover. */
export type Retangulo = { x: number; y: number; w: number; h: number };

/** A face's centre and size, as fractions of the picture or of the cover. */
export type Rosto = { cx: number; cy: number; w: number; h: number };

/** As fractions of the cover. `rot` is shown, translated. */
export type Zona = Retangulo & { rot: string };

/** Approximations: the platforms move their controls about. */
// biome-ignore format: one line a row
export const ZONAS: Readonly<Record<FormatoDeCapa, readonly Zona[]>> = {
  youtube: [{ x: 0.8, y: 0.83, w: 0.2, h: 0.17, rot: chave('relógio de duração do player') }],
  short: [
    { x: 0, y: 0, w: 1, h: 0.13, rot: chave('barra do topo do app') },
    { x: 0, y: 0.74, w: 0.84, h: 0.26, rot: chave('legenda e botões do app') },
    { x: 0.84, y: 0.28, w: 0.16, h: 0.46, rot: chave('botões laterais do app') },
  ],
  quadrado: [],
  feed: [{ x: 0, y: 0.92, w: 1, h: 0.08, rot: chave('borda inferior do feed') }],
  podcast: [],
};

/** The band that a title takes, before it is known. */
const FAIXA = { x: 0.07, w: 0.86, margem: 0.06, altura: 0.28 } as const;

/** How much worse a covered face is than a covered control. */
const PESO_DO_ROSTO = 3;

/** Areas that are equal on paper differ by less than this once they are computed. */
export const ARREDONDAMENTO = 1e-9;

/** The area that two rectangles share. */
export function areaEmComum(a: Retangulo, b: Retangulo): number {
  const comum = (de: number, comprimento: number, outroDe: number, outroComprimento: number): number =>
    Math.max(0, Math.min(de + comprimento, outroDe + outroComprimento) - Math.max(de, outroDe));
  return comum(a.x, a.w, b.x, b.w) * comum(a.y, a.h, b.y, b.h);
}

export function caixaDoRosto({ cx, cy, w, h }: Rosto): Retangulo {
  return { x: cx - w / 2, y: cy - h / 2, w, h };
}

/** The foot wins a tie, and then the top. `rosto` as fractions of the cover. */
export function escolherPosicao(
  formato: FormatoDeCapa,
  rosto: Rosto | null,
  altCaixaFrac: number = FAIXA.altura,
): PosicaoDoTitulo {
  const topos: [PosicaoDoTitulo, number][] = [
    ['rodape', 1 - altCaixaFrac - FAIXA.margem],
    ['topo', FAIXA.margem],
    ['centro', (1 - altCaixaFrac) / 2],
  ];
  let melhor: PosicaoDoTitulo = 'rodape';
  let menor = Number.POSITIVE_INFINITY;
  for (const [posicao, y] of topos) {
    const faixa = { x: FAIXA.x, y, w: FAIXA.w, h: altCaixaFrac };
    const doPlayer = (ZONAS[formato] ?? []).reduce((soma, zona) => soma + areaEmComum(faixa, zona), 0);
    const custo = doPlayer + (rosto ? PESO_DO_ROSTO * areaEmComum(faixa, caixaDoRosto(rosto)) : 0);
    if (custo >= menor - ARREDONDAMENTO) continue;
    melhor = posicao;
    menor = custo;
  }
  return melhor;
}
