// Work that takes longer than a request may wait: the page follows it by its id.

import type { RespostaOk } from '../api.ts';

export type RotasDasTarefas = {
  'GET /api/tarefa': { query: { id: string }; resposta: RespostaTarefa };
  'POST /api/cancelar': { corpo: { id: string }; resposta: RespostaOk };
  'GET /api/ocupado': { resposta: RespostaOcupado };
};

export type FimDeTarefa = 'pronto' | 'falhou' | 'cancelado' | 'erro';

/** A plain text at run time. For the compiler it also carries what its task brings once it is ready. */
export type IdDeTarefa<Resultado extends object = object> = string & { readonly traz?: Resultado };

/** The answer of every route that starts a task. */
export type RespostaNovaTarefa<Resultado extends object = object> = { id: IdDeTarefa<Resultado> };

/** What any kind of task may tell from its start on. */
export type CamposDeTarefa = {
  tipo?: string;
  /** Milliseconds since 1970. */
  inicio?: number;
  /** The one file that it writes. */
  saida?: string;
};

/** Of a kind of task that brings `Resultado`. */
export type RespostaTarefa<Resultado extends object = object> = CamposDeTarefa & {
  /** Percent; of the speech archive's indexing a fraction of 1. */
  progresso: number;
  /** The end of what it has said so far; of a failed one, the reason comes last. */
  log: string;
  terminouEm?: number;
} & (
    | ({ estado: 'pronto' } & Resultado)
    | ({ estado: 'rodando' | Exclude<FimDeTarefa, 'pronto'> } & Partial<Resultado>)
  );

export type RespostaOcupado = {
  rodando: number;
  tarefas: { id: string; tipo: string; saida: string | null }[];
};
