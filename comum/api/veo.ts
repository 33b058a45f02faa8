// Clips that Google's Veo models generate, paid with the person's own key and held under a daily ceiling.

import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDoVeo = {
  /** Only with `modelos` is the service asked anything. */
  'GET /api/veo/estado': { query: { modelos?: 1 }; resposta: EstadoDoVeo };
  'POST /api/veo/gerar': { corpo: PedidoDeVideo; resposta: RespostaNovaTarefa<VideoGerado> };
};

/** Amounts are US$. */
export type EstadoDoVeo = {
  temChave: boolean;
  /** A day. */
  teto: number;
  /** Null when the record of what was spent can't be read. */
  gastoHoje: number | null;
  /** The lengths to choose from, in seconds. */
  duracoes: readonly number[];
  config: AjustesDoVeo;
  /** What the key can use, the cheapest first. */
  modelos?: ModeloVeo[];
  /** The id of the model that is used when none is named. */
  padrao?: string | null;
  /** Why there is no list, or why nothing can be generated. */
  erro?: string;
  codigo?: string;
};

export type AjustesDoVeo = { teto: number; modelo?: string };

export type ModeloVeo = {
  id: string;
  nome: string;
  /** Null when the price isn't known: such a model is never used. */
  porSegundo: number | null;
};

export type PedidoDeVideo = {
  prompt: string;
  modelo?: string;
  proporcao?: string;
  segundos?: number;
  resolucao?: string;
};

export type FaseDoVeo = 'pedindo' | 'gerando' | 'baixando' | 'pronto';

/** `fase` is there from the start, the rest at the end; `erro` and `codigo` on a failed task. */
export type VideoGerado = {
  fase: FaseDoVeo;
  saida: string;
  usd: number;
  modelo: string;
  segundos: number;
  erro?: string;
  codigo?: string;
};
