// What is done to a recorded take: each treatment writes a new file beside it.

export type RotasDoTratamento = {
  'POST /api/take/tratar': { corpo: PedidoDeTratamento; resposta: TakeTratado };
  'GET /api/take/perfis-ruido': { resposta: { perfis: (PerfilDeRuido & { id: string })[] } };
};

export type PerfilDeRuido = {
  nome: string;
  /** When to choose it. */
  dica: string;
  /** How much noise it removes. */
  limpezaDb: number;
  /** How much it changes the wanted sound. */
  danoDb: number;
};

export type PedidoDeTratamento = {
  arquivo: string;
  /** The id of a noise profile. */
  ruido?: string;
  /** Of the noise reduction, 0 to 1. */
  forca?: number;
  /** The target in LUFS. */
  nivelar?: number;
  andamento?: boolean;
};

export type TakeTratado = {
  cru: string;
  /** The file to use: the last one written. */
  resultado: string;
  limpo?: TakeLimpo;
  nivelado?: TakeNivelado;
  andamento?: Andamento;
};

export type TakeLimpo = PerfilDeRuido & {
  arquivo: string;
  cru: string;
  /** The one that really ran. */
  perfil: string;
  forca: number;
  /** The network's file name. */
  modelo: string | null;
};

export type TakeNivelado = {
  arquivo: string;
  cru: string;
  alvoLufs: number;
  /** LUFS; the RMS level in dBFS when simple gain was used. */
  antes: number | null;
  porGanhoSimples?: true;
  aviso?: string;
};

/** A reading that is given up early lacks the later figures. */
export type Andamento = {
  bpm: number | null;
  /** 0 to 1. */
  confianca: number;
  /** How far the pulse stands out among all tempos that were tried. */
  destaque?: number;
  /** How much of the pattern repeats at that pulse: near 1 for a steady beat, near 0.1 for speech. */
  repeticao?: number;
  /** The rises of energy as a share of the energy. */
  ataque?: number;
  onsets?: number;
  /** Why there is no tempo; empty when there is one. */
  motivo: string;
};
