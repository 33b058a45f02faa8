// How loud a file is, and how far from what the networks play.

/** `/api/audio` */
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
