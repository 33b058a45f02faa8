// The conversation with the Director, as long as the page is open.

export type Linha = { de: 'voce' | 'diretor' | 'ferramenta'; texto: string };

type Conversa = {
  /** The engine's session for each project file: the Director edits one project in a conversation. */
  sessoes: Map<string, string>;
  historico: Linha[];
  /** A message is being carried out. */
  ocupado: boolean;
};

type Voz = {
  /** The id of the recording; "abrindo" until the engine has opened the microphone. */
  gravando: string | null;
  /** The person let go before that. */
  soltou: boolean;
  /** What was said is being transcribed. */
  ouvindo: boolean;
};

export const DIR: Conversa = { sessoes: new Map(), historico: [], ocupado: false };
export const DIR_VOZ: Voz = { gravando: null, soltou: false, ouvindo: false };
