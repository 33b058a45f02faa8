// How a clip loses its background: a mask file that was computed once, or a key colour.

import { LIMITES, prender } from './limites.ts';
import { numero } from './numeros.ts';
import type { Chroma, Clipe, Recorte } from './projeto/tipos.ts';
import { copiar, ehRegistro, escrito, sobre } from './registro.ts';

/** What the mask keeps. */
export const MODOS = {
  pessoa: 'pessoa — corpo inteiro, cabelo e o que ela segura',
  objeto: 'objeto — o assunto principal da cena (produto, animal, pessoa), macOS 14+',
  rapido: 'rápido — pessoa com borda mais mole, ~3× mais veloz',
} as const;

export type ModoDeRecorte = keyof typeof MODOS;

export const RECORTE_PADRAO: Readonly<Recorte> = {
  modo: 'pessoa',
  mascara: '',
  inverter: false,
  suavizar: 0,
  expandir: 0,
};

/** For stored records that lack a field. */
export const CHROMA_PADRAO: Readonly<Chroma> = {
  cor: '#00FF00',
  similaridade: 0.12,
  suavidade: 0.08,
  despill: true,
};

/** What a new key begins with: a studio's green is far from pure. */
export const CHROMA_INICIAL: Readonly<Chroma> = { ...CHROMA_PADRAO, similaridade: 0.27, suavidade: 0.05 };

/**
 * The key with a colour that was picked. Its reach and softness end before grey, or white, grey and black things would
 * become see-through.
 */
export function comCor(chroma: Readonly<Chroma>, cor: string): Chroma {
  const { similaridade, suavidade } = chroma;
  const fator = Math.min(1, (0.95 * distanciaDoCinza(cor)) / (similaridade + suavidade));
  const menor = (valor: number): number => Math.floor(valor * fator * 1000) / 1000;
  return {
    ...chroma,
    cor,
    similaridade: Math.max(LIMITES.chroma.similaridade.menor, menor(similaridade)),
    suavidade: menor(suavidade),
  };
}

/** As FFmpeg's `chromakey` measures it, by the colour differences alone. */
function distanciaDoCinza(cor: string): number {
  const [r = 0, g = 0, b = 0] = [1, 3, 5].map((i) => Number.parseInt(cor.slice(i, i + 2), 16) / 255);
  const u = -0.1687 * r - 0.3313 * g + 0.5 * b;
  const v = 0.5 * r - 0.4187 * g - 0.0813 * b;
  return Math.hypot(u, v) / Math.SQRT2;
}

/** Null for anything that is no record. */
export function normalizarRecorte(bruto: unknown): Recorte | null {
  if (!ehRegistro(bruto)) return null;
  const recorte = sobre(RECORTE_PADRAO, copiar(bruto));
  const { modo, inverter, expandir } = recorte;
  recorte.modo = typeof modo === 'string' && Object.hasOwn(MODOS, modo) ? modo : RECORTE_PADRAO.modo;
  // No file is named by a number.
  recorte.mascara = typeof bruto.mascara === 'string' ? bruto.mascara : '';
  recorte.inverter = Boolean(inverter);
  recorte.expandir = Math.round(numero(expandir)) + 0;
  prender(recorte, LIMITES.recorte, RECORTE_PADRAO);
  return recorte;
}

/** Null for anything that is no record. */
export function normalizarChroma(bruto: unknown): Chroma | null {
  if (!ehRegistro(bruto)) return null;
  const chroma = sobre(CHROMA_PADRAO, copiar(bruto));
  const [, digitos] = /^#?([0-9a-f]{6})$/i.exec(escrito(chroma.cor)) ?? [];
  chroma.cor = digitos ? `#${digitos.toUpperCase()}` : CHROMA_PADRAO.cor;
  // An emptied softness is a hard edge, not the default one.
  prender(chroma, LIMITES.chroma, { ...CHROMA_PADRAO, suavidade: 0 });
  chroma.despill = chroma.despill !== false;
  return chroma;
}

export function chromaAtivo(clipe: Pick<Partial<Clipe>, 'chroma'> | null | undefined): boolean {
  return Boolean(clipe?.chroma?.cor);
}

/** Whether the clip shows its subject alone, without the background around it. An inverted mask keeps that. */
export function semFundo(clipe: Pick<Partial<Clipe>, 'chroma' | 'recorte'>): boolean {
  return chromaAtivo(clipe) || Boolean(clipe.recorte?.mascara && !clipe.recorte.inverter);
}
