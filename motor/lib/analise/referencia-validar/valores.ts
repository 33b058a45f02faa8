// The words that a package may use, and how the check reads values that nobody has checked yet.

import { escrito, type Registro } from '../../../../comum/registro.ts';

/** The messages of one step of the check, in the order found. */
export type Erros = Generator<string, void>;

/** Seconds by which two times may differ and still be the same. */
export const TOLERANCIA = 0.000001;

export const TIPOS_DE_FONTE = new Set<unknown>(['arquivo', 'link', 'clipe', 'frames']);
export const TIPOS = new Set<unknown>(['segmento', 'lacuna', 'frame_pontual']);
export const PRECISAO = new Set<unknown>(['verificado', 'aproximado', 'desconhecido']);
export const STATUS_COB = new Set<unknown>(['completa', 'parcial', 'indisponivel', 'nao_aplicavel']);
export const STATUS_DE_ACHADO = new Set<unknown>(['observado', 'inferido', 'nao_verificavel']);
export const ESCOPOS = new Set<unknown>(['recorrente', 'pontual', 'proposta_condicional']);

/** NaN for what is no number, so that no comparison with it holds. */
export function tempo(valor: unknown): number {
  return typeof valor === 'number' ? valor : Number.NaN;
}

export function textos(lista: unknown): string[] {
  return Array.isArray(lista) ? lista.map(escrito) : [];
}

/** Smaller than the list when an id is repeated. */
export function porId(itens: readonly Registro[]): Map<string, Registro> {
  return new Map(itens.map((item) => [escrito(item.id), item]));
}

export function foraDaDuracao(inicio: number, fim: number, duracao: number): boolean {
  return inicio < 0 || fim > duracao + TOLERANCIA;
}
