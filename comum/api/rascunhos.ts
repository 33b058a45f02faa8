// The engine's copies of the page's drafts.

import type { RespostaOk } from '../api.ts';

export type RotasDosRascunhos = {
  'GET /api/rascunhos': { resposta: { rascunhos: CopiaDeRascunho[] } };
  'POST /api/rascunhos': { corpo: CopiaDeRascunho; resposta: RespostaOk };
};

/** What last happened to the draft of a session, and when. */
export type CopiaDeRascunho = {
  /** The session: it has one draft at a time. */
  autor: string;
  /** The key under which the browser keeps it. */
  chave: string;
  /** When the page sent it, in milliseconds since 1970. */
  quando: number;
  /** Since when the work was as it is here, or as it was when the draft was deleted. */
  desde: number;
  /** Null for a deletion. */
  texto: string | null;
};
