// What belongs to one tool call and to no other, however calls overlap: the folders that it may touch, the films
// that it has made, and the signal that ends it.

import { AsyncLocalStorage } from 'node:async_hooks';
import type { Projeto } from '../comum/projeto.ts';
import type { PlanoMostrado } from './ferramentas/cortes/aprovar.ts';
import type { Contado, Relato } from './projeto/contado.ts';
import type { SegundoNomeado } from './projeto/segundos.ts';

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
  /** Who calls: stands in each edit, since several agents may work on one film. */
  agente?: string | undefined;
  /** What the agent knows of the call's project. Nothing before its first answer. */
  contado?: Contado | undefined;
  /** Is given the project that the call's answer tells. */
  aoContar?: (relato: Relato) => void;
  /** The plans of cuts for this project that the agent was shown, the last one at the end. */
  mostrados?: readonly PlanoMostrado[] | undefined;
  /** Is given the plan of cuts that the call's answer shows. */
  aoMostrar?: (plano: PlanoMostrado) => void;
  /** The seconds of the film that the call names. */
  segundos?: readonly SegundoNomeado[] | undefined;
  /** Is given the project by which the agent has to count its seconds from now on, when the call is refused for them. */
  aoSituar?: (projeto: Projeto) => void;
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
