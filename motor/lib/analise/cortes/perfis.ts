// How eagerly pauses are cut.

import { chave } from '../../../../comum/a-traduzir.ts';

export type Perfil = {
  nome: string;
  /** dB from the file's peak down to what counts as silence. */
  limiar: number;
  /** Seconds of the shortest pause. It stays above both margins together, or a pause would open no gap. */
  minimo: number;
  /** Seconds of silence kept on each side of the sound. With 0.04, final consonants fall into the cut. */
  margem: number;
};

export const PERFIS = {
  pausas: { nome: chave('Pausas entre frases'), limiar: -32, minimo: 0.35, margem: 0.08 },
  respiracao: { nome: chave('Pausas e respiração'), limiar: -28, minimo: 0.22, margem: 0.08 },
  agressivo: { nome: chave('Tudo que não é fala'), limiar: -25, minimo: 0.2, margem: 0.08 },
} as const satisfies Record<string, Perfil>;

/** Refuses an id that isn't in the table. */
export function perfilDe(id?: string): Perfil {
  if (!id) return PERFIS.pausas;
  const perfil = new Map<string, Perfil>(Object.entries(PERFIS)).get(id);
  if (perfil) return perfil;
  throw new Error(`perfil de corte desconhecido: "${id}" — os perfis são ${Object.keys(PERFIS).join(' · ')}`);
}
