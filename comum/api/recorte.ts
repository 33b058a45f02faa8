// The person in a clip: the crop that follows their face, and the mask that cuts them out.

import type { ChaveDeRosto } from '../projeto.ts';
import type { ModoDeRecorte } from '../recorte.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDoRecorte = {
  'GET /api/rosto/disponivel': { resposta: { disponivel: boolean } };
  /** For a file without a face the task fails, and shows `semRosto`. */
  'POST /api/rosto': { corpo: PedidoDeRosto; resposta: RespostaNovaTarefa<EnquadreDeRosto> };
  'GET /api/recorte/disponivel': {
    resposta: { disponivel: boolean; modos: Record<ModoDeRecorte, string>; motivo: string | null };
  };
  'GET /api/recorte/existente': {
    query: { caminho: string; modo?: ModoDeRecorte };
    resposta: { mascara: string | null };
  };
  'POST /api/recorte': { corpo: PedidoDeRecorte; resposta: RespostaNovaTarefa<MascaraFeita> };
};

/** `L` and `A` are the output's size, 1080 by 1920 by default; `fps` counts the samples of a second. */
export type PedidoDeRosto = { caminho: string; L?: number; A?: number; fps?: number; refazer?: boolean };

export type PedidoDeRecorte = { caminho: string; modo?: ModoDeRecorte };

/** Of a mask from the cache no frames were made, and its size and rate are not told. */
export type MascaraFeita = {
  mascara: string;
  cache: boolean;
  quadros: number;
  ms: number;
  largura?: number;
  altura?: number;
  fps?: number;
};

/** The centre and the size of a face, in fractions of the frame. */
export type CaixaDeRosto = { x: number; y: number; w: number; h: number };

export type EnquadreDeRosto = {
  chaves: ChaveDeRosto[];
  /** The share of the samples that hold a face. */
  cobertura: number;
  mediana: CaixaDeRosto | null;
  /** How many samples were taken. */
  amostras: number;
  duracao: number;
};
