// What belongs to one tool call and to no other, however calls overlap: the folders that it may touch, the films
// that it has made, and the signal that ends it.

import { AsyncLocalStorage } from 'node:async_hooks';
import type { Projeto } from '../comum/projeto.ts';

export type Chamada = {
  /** Null where the caller set no limit. */
  pastas: readonly string[] | null;
  /**
   * The films that the call has written, by the path that was asked for. Set where the caller wants every older film
   * kept: a plan that renders again replaces only its own.
   */
  filmes?: Map<string, string> | undefined;
  /** Hand it to all slow work. */
  signal: AbortSignal;
  /** Is told whenever the call has read a project. */
  aoLerProjeto?: () => void;
  /** The call's project as the agent knows it from the last answer. */
  contado?: Projeto | undefined;
  /** Is given the project that the call's answer tells, and whether the agent learns from it of a change by the person. */
  aoContar?: (projeto: unknown, mudou: boolean) => void;
};

const emAndamento = new AsyncLocalStorage<Chamada>();

/** The call on whose behalf this code runs. Outside any, nothing is limited and nothing aborts. */
export function chamada(): Chamada {
  return emAndamento.getStore() ?? { pastas: null, signal: new AbortController().signal };
}

/** Runs `trabalho`, across all its waits, as the current call with these fields replaced. */
export function naChamada<T>(campos: Partial<Chamada>, trabalho: () => T): T {
  return emAndamento.run({ ...chamada(), ...campos }, trabalho);
}

/** The `filmes` of a new call. */
export function filmesDaChamada(manterFilmes: unknown): Chamada['filmes'] {
  return manterFilmes === true ? new Map() : undefined;
}

/** The folder list of a request. Anything but a list with entries sets no limit. */
export function lerPastas(valor: unknown): string[] | null {
  if (!Array.isArray(valor) || valor.length === 0) return null;
  return valor.map((pasta) => (typeof pasta === 'string' ? pasta : JSON.stringify(pasta)));
}
