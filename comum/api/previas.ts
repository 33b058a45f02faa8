// The moving pictures on the cards of the galleries.

import type { Bytes } from '../api.ts';

export type RotasDasPrevias = {
  'GET /api/previa': { query: PedidoDePrevia; resposta: Bytes };
  'GET /api/previas/estado': { resposta: RespostaEstadoDasPrevias };
  'POST /api/previas/aquecer': { query: { tipo: TipoDePrevia }; resposta: RespostaAquecer };
};

export type PedidoDePrevia = {
  tipo: TipoDePrevia;
  id: string;
  /** The person's own footage to show it on, and the second of that file. */
  f?: string;
  t?: number;
  /** Upright. */
  v?: 1;
  /** This field and the following describe a caption. */
  animacao?: string;
  sfx?: string;
  cor?: string;
  corAtiva?: string;
  estilo?: string;
  tamanho?: number;
  posicao?: string;
};

/** The galleries whose cards show what they offer. */
export type TipoDePrevia = 'transicao' | 'look' | 'legenda' | 'rampa' | 'movimento';

export type RespostaEstadoDasPrevias = {
  /** Where they are kept. */
  pasta: string;
  /** Still to be made in the background, those under way included. */
  gerando: number;
  /** Under way, those that a card waits for included. */
  emVoo: number;
  /** By `TipoDePrevia`. */
  tipos: { [tipo: string]: { total: number; prontas: number; naFila: number } };
  /** The last message of each kind and id that doesn't work: "look/cinema". */
  falhas: { [previa: string]: string };
};

export type RespostaAquecer = { enfileiradas: number };
