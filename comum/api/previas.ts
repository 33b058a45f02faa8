// `/api/previa` and its kin: the moving pictures on the cards of the galleries.

/** The galleries whose cards show what they offer. */
export type TipoDePrevia = 'transicao' | 'look' | 'legenda' | 'rampa' | 'movimento';

/** `/api/previas/estado` */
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

/** `/api/previas/aquecer` */
export type RespostaAquecer = { enfileiradas: number };
