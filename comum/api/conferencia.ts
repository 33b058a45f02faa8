// Measuring an exported file, as a task that brings `Conferencia`.

import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDaConferencia = {
  'POST /api/conferir': { corpo: PedidoConferir; resposta: RespostaNovaTarefa<Conferencia> };
};

export type PedidoConferir = {
  arquivo: string;
  /** From -40 to -5; absent is the networks' usual level. */
  alvoLufs?: number;
  /** Seconds; without it, the length is judged only for a file that holds less than its header tells. */
  duracaoEsperada?: number;
};

export type Conferencia = {
  /** One failed item outweighs the rest; where nothing could be measured, nothing is approved. */
  veredito: 'APROVADO' | 'AJUSTAR' | 'NÃO VERIFICADO';
  itens: ItemDeConferencia[];
  resumo: { medidos: number; falhas: number; naoVerificados: number };
};

export type ItemDeConferencia =
  | ItemMedido<'loudness', MedidaDeLoudness, number>
  | ItemMedido<'picoReal', MedidaDePico, number>
  | ItemMedido<'duracao', MedidaDeDuracao, number>
  | ItemMedido<'legibilidade', MedidaDeLegibilidade, AlvoDeLegibilidade>;

export type ItemMedido<Id, Medida, Alvo> = {
  id: Id;
  nome: string;
  ok: boolean;
  /** There was nothing to measure, or the measuring failed: neither passed nor failed. */
  naoVerificado: boolean;
  /** Where in the file the problem lies; null for what judges all of it. */
  onde: null;
  medida: Medida | null;
  alvo: Alvo | null;
  resumo: string;
  /** These three are null when it passed, and when the measuring itself failed. */
  problema: string | null;
  mudanca: string | null;
  quem: string | null;
};

export type MedidaDeLoudness = {
  /** LUFS. */
  integrado: number;
  /** Loudness range in LU. */
  lra: number | null;
  /** LU above the target; negative is too quiet. */
  erro: number;
};

/** `dBTP` is the worse of the two readings. */
export type MedidaDePico = { dBTP: number; ebur128: number | null; oversampling4x: number | null };

/** Seconds of the file and of its streams; `erroMs` is positive for a file that is too long. */
export type MedidaDeDuracao = {
  container: number | null;
  video: number | null;
  audio: number | null;
  erroMs: number;
};

export type AlvoDeLegibilidade = {
  /** Characters a second. */
  cpsMax: number;
  /** Seconds on the screen. */
  duracaoMin: number;
  duracaoMax: number;
  linhasMax: number;
  /** Characters of a line. */
  colunasMax: number;
};

export type MedidaDeLegibilidade = { cartelas: number; cpsPior: number; falhas: FalhaDeLegibilidade[] };

export type FalhaDeLegibilidade = {
  /** Its place in the list, from 0. */
  cartela: number;
  motivo: 'duracao-invalida' | 'cps' | 'curta' | 'longa' | 'linhas' | 'coluna';
  msg: string;
};
