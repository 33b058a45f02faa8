// How loud a file is, and how far from what the networks play.

import type { Bytes } from '../api.ts';

export type RotasDoMedidor = {
  'GET /api/audio': { query: { f: string }; resposta: RespostaAudio };
  'GET /api/preview': { query: PedidoDeComparacao; resposta: Bytes };
};

/** One frame of the file `f` at second `t`, enlarged to the resolution `res`. */
export type PedidoDeComparacao = {
  f: string;
  t?: number;
  res?: string;
  /** Leaves out the treatment that the other fields describe. */
  cru?: 1;
  nitidez?: number;
  brilho?: number;
  contraste?: number;
  saturacao?: number;
  neural?: string;
};

export type RespostaAudio = {
  /** Integrated loudness in LUFS. Every measure is null where there is nothing to measure. */
  lufs: number | null;
  /** Loudness range in LU. */
  faixa: number | null;
  /** True peak in dBFS. */
  picoReal: number | null;
  /** LUFS below which sound was left out. */
  limiar: number | null;
  /** LUFS by network. */
  alvos: { readonly [rede: string]: number };
  /** dB up to YouTube's. */
  ajuste?: number;
  veredito?: string;
  aviso?: string;
};
