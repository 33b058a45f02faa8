// Where a spoken command stands, between the press of the key and its result.

import type { IdDeFuncao } from '../app/funcoes/palavras.ts';
import type { Intencao } from './interprete.ts';

type Voz = {
  /** In "abrindo" the engine has been asked to record and has not answered yet. */
  estado: 'parado' | 'abrindo' | 'ouvindo' | 'entendendo';
  /** The engine's id of the recording, while "ouvindo". */
  id: string | null;
  /** The person let go before the engine confirmed the recording. */
  soltou: boolean;
  /** The options of the open question. It stays open after its pill has gone. */
  pendente: readonly IdDeFuncao[] | null;
  /** The timer that hides the pill. */
  sumir: number | undefined;
  atalhoSegurando: boolean;
  ultimo: Intencao | null;
};

export const VOZ: Voz = {
  estado: 'parado',
  id: null,
  soltou: false,
  pendente: null,
  sumir: undefined,
  atalhoSegurando: false,
  ultimo: null,
};
