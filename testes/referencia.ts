// The measurements of an imagined reference film, and the package that they give, without running any tool.

import type { InventarioDeFilme } from '../motor/lib/analise/referencia/inventario.ts';
import type { Medicoes } from '../motor/lib/analise/referencia/medir.ts';
import { montarPacote, type Pacote } from '../motor/lib/analise/referencia/montar.ts';
import { agruparFrases, derivar } from '../motor/lib/analise/referencia/ritmo.ts';

export const INVENTARIO: InventarioDeFilme = {
  duracao: 10,
  largura: 1080,
  altura: 1920,
  fps: 29.97,
  fpsVariavel: false,
  temVideo: true,
  temAudio: true,
  canais: 2,
  taxaAudio: 48_000,
};

/** Shots without colour, between these cuts of the ten seconds. */
export function cortadoEm(...cortes: number[]): Pick<Medicoes, 'planos' | 'cortes'> {
  return { cortes, planos: [0, ...cortes].map((inicio, i) => ({ inicio, fim: cortes[i] ?? 10, cor: null })) };
}

/** One word for each stretch. */
export function faladoEm(...trechos: [de: number, ate: number][]): Pick<Medicoes, 'fala'> {
  const palavras = trechos.map(([de, ate]) => ({ texto: ' olá', de, ate }));
  return { fala: { modelo: 'base', palavras, frases: agruparFrases(palavras) } };
}

/** Nothing was measured but what is given. */
export function medicoes(dadas: Partial<Medicoes> = {}): Medicoes {
  return { ...cortadoEm(), rosto: null, loudness: null, fala: null, limites: [], ...dadas };
}

export function pacoteDe(dadas: Partial<Medicoes> = {}, inv = INVENTARIO): Pacote {
  const m = medicoes(dadas);
  const opcoes = { sha256: '0123456789abcdef'.repeat(4), caminhoRelativo: null };
  return montarPacote('/filmes/modelo.mp4', inv, m, derivar(inv, m), opcoes);
}
