// Where everything on a cover stands, in its pixels: the picture, the title and the support line, and what
// lies behind them.

import type { EstiloDeCapa } from '../../comum/capa.ts';
import { palavrasDe } from '../../comum/palavras.ts';
import type { EstadoDaCapa } from './estado.ts';
import { type MedirEm, melhorCorpo, PASSO_DA_LINHA } from './titulo.ts';
import type { Retangulo, Rosto } from './zonas.ts';

export type Tamanho = { largura: number; altura: number };

type Imagem = { naturalWidth: number; naturalHeight: number };

type Enquadrada = Pick<EstadoDaCapa, 'zoom' | 'dx' | 'dy'> & { img: Imagem | null };

export type Linha = { texto: string; px: number; y: number };

/** Over the cover's whole width. */
export type Barra = { cor: string; y: number; h: number };

export type Composicao = { barras: Barra[]; linhas: Linha[]; caixa: Retangulo; corpo: number };

type Letreiro = Pick<EstadoDaCapa, 'formato' | 'titulo' | 'apoio' | 'posicao' | 'estilo' | 'destaque'>;

const PISO_DO_TITULO = 24;
const PASSO_DO_APOIO = 1.2;
/** Between title and support line, as a part of the title's size. */
const VAO = 0.18;

/** The picture's place. It fills the cover at any zoom; `dx` 1 shows its left edge, and −1 its right one. */
export function enquadrar(
  { naturalWidth, naturalHeight }: Imagem,
  { largura: W, altura: H }: Tamanho,
  { zoom, dx, dy }: Omit<Enquadrada, 'img'>,
): Retangulo {
  const escala = Math.max(W / naturalWidth, H / naturalHeight) * zoom;
  const [w, h] = [naturalWidth * escala, naturalHeight * escala];
  const comecar = (cobre: number, tem: number, desvio: number): number =>
    (cobre - tem) / 2 + desvio * Math.max(0, (tem - cobre) / 2);
  return { x: comecar(W, w, dx), y: comecar(H, h, dy), w, h };
}

/** The face as the cover shows it, in fractions of the cover. It may lie outside of it. */
export function rostoNaCapa(E: Enquadrada & { rosto: Rosto | null }, capa: Tamanho): Rosto | null {
  if (!E.rosto || !E.img) return null;
  const { cx, cy, w, h } = E.rosto;
  const quadro = enquadrar(E.img, capa, E);
  return {
    cx: (quadro.x + cx * quadro.w) / capa.largura,
    cy: (quadro.y + cy * quadro.h) / capa.altura,
    w: (w * quadro.w) / capa.largura,
    h: (h * quadro.h) / capa.altura,
  };
}

/** Null for a cover without a title. */
export function comporTexto(E: Letreiro, capa: Tamanho, medirEm: MedirEm): Composicao | null {
  const { largura: W, altura: H } = capa;
  if (E.estilo === 'limpo' || !palavrasDe(E.titulo).length) return null;
  // At the right of a short the app's buttons stand over the picture.
  const larguraMax = W * (E.formato === 'short' ? 0.68 : 0.86);
  const { teto, alturaMax } = limitesDoTitulo(capa);
  const titulo = melhorCorpo(E.titulo.toUpperCase(), medirEm, larguraMax, 3, teto, PISO_DO_TITULO, alturaMax);
  const t = titulo.px;
  const apoio = E.apoio.trim()
    ? melhorCorpo(E.apoio.trim(), medirEm, larguraMax, 2, Math.max(22, Math.round(t * 0.46)), 18)
    : null;

  const passo = Math.round(t * PASSO_DA_LINHA);
  const passoDoApoio = apoio ? Math.round(apoio.px * PASSO_DO_APOIO) : 0;
  const alturaDoTitulo = passo * titulo.linhas.length;
  const ateOApoio = alturaDoTitulo + Math.round(t * VAO);
  const h = apoio ? ateOApoio + passoDoApoio * apoio.linhas.length : alturaDoTitulo;
  const margem = Math.round(H * 0.06);
  const y = { topo: margem, centro: Math.round((H - h) / 2), rodape: H - h - margem }[E.posicao];

  const linhas: Linha[] = [
    ...titulo.linhas.map((texto, i) => ({ texto, px: t, y: y + i * passo })),
    ...(apoio?.linhas ?? []).map((texto, i) => ({
      texto,
      px: apoio?.px ?? 0,
      y: y + ateOApoio + i * passoDoApoio,
    })),
  ];
  const maisLarga = Math.max(...linhas.map(({ texto, px }) => medirEm(texto, px)));
  const caixa = { x: Math.round((W - maisLarga) / 2), y, w: Math.round(maisLarga), h };
  return { barras: barrasDe(E.estilo, E.destaque, caixa, t), linhas, caixa, corpo: t };
}

function limitesDoTitulo({ largura: W, altura: H }: Tamanho): { teto: number; alturaMax: number } {
  if (W >= H) return { teto: H * 0.22, alturaMax: H * 0.4 };
  return { teto: H * 0.15, alturaMax: H * (W / H < 0.7 ? 0.28 : 0.34) };
}

/** A bar that would begin above the cover begins at its edge, and is no lower for it. */
function barrasDe(estilo: EstiloDeCapa, destaque: string, { y, h }: Retangulo, t: number): Barra[] {
  const barra = (cor: string, respiro: number): Barra => ({
    cor,
    y: Math.max(0, y - Math.round(t * respiro)),
    h: h + Math.round(t * 2 * respiro),
  });
  if (estilo === 'bloco') return [barra(destaque, 0.4)];
  if (estilo !== 'faixa') return [];
  const faixa = barra('rgb(0 0 0 / 0.62)', 0.45);
  return [faixa, { cor: destaque, y: faixa.y, h: Math.max(4, Math.round(t * 0.06)) }];
}
