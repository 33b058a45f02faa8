// What a caller may ask of a reading.

import { ehLivre, type IdDeModelo, resolver } from '../../modelos.ts';
import { normalizarIdioma } from './idiomas.ts';

export type OpcoesDeTranscricao = {
  /** "auto" lets whisper find out. */
  idioma?: string | undefined;
  /** "auto" is the most precise one installed, "rapido" the fastest. */
  modelo?: string | undefined;
  /** False spares the second hearing, which the person's own terms guide. */
  guiado?: boolean | undefined;
  /** True leaves out both the guided hearing and the learned corrections. */
  semAprendizado?: boolean | undefined;
  /** What was said before, for the first hearing. Such a reading is kept apart from the others. */
  prompt?: string | undefined;
  /** The files of the film that it is heard for: they tell the language of a take that doesn't tell its own. */
  filme?: readonly string[] | undefined;
  /** Hears the file again, whatever is kept of it. */
  refazer?: boolean | undefined;
  /** Gets short texts while the file is heard. */
  aoAndar?: ((texto: string) => void) | undefined;
  signal?: AbortSignal | undefined;
};

export type Pedido = {
  idioma: string;
  modelo: IdDeModelo;
  /** Nobody asked for this very model. */
  qualquerModelo: boolean;
  guiado: boolean;
  semAprendizado: boolean;
  prompt: string;
  filme: readonly string[];
};

/** Refuses a language or a model that doesn't exist. */
export function lerPedido(opcoes: OpcoesDeTranscricao): Pedido {
  const semAprendizado = Boolean(opcoes.semAprendizado);
  return {
    modelo: resolver(opcoes.modelo),
    qualquerModelo: ehLivre(opcoes.modelo),
    idioma: normalizarIdioma(opcoes.idioma),
    guiado: !semAprendizado && opcoes.guiado !== false,
    semAprendizado,
    prompt: opcoes.prompt ?? '',
    filme: opcoes.filme ?? [],
  };
}
