// The person in a clip: the crop that follows their face, and the mask that cuts them out.

import type { ChaveDeRosto } from '../projeto.ts';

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
