// Speech as words, as captions and as text files, and what the program has learned about it. Times are
// seconds of the media file, unless a field says otherwise.

import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';

/** What was heard, and what the person's own vocabulary made of it. */
export type FalaOuvida = {
  /** One that was corrected may stand for several that were heard. */
  palavras: (PalavraCronometrada & { corrigido?: true })[];
  texto: string;
  /** Nothing had to be heard for this answer. */
  doCache: boolean;
  /** The language heard. */
  idioma: string;
  confianca: ConfiancaNaFala;
  trocas: TrocaAprendida[];
  /** Words that were left alone; `em` is the place of the first one. */
  sugestoes: (TrocaAprendida & { em: number; motivo: string })[];
};

/** From 0 to 1, or null when it can't be told. */
export type ConfiancaNaFala =
  | { media: number; fracas: number; veredito: string; sugereModeloMaior: boolean }
  | { media: null; veredito: null };

/** `nota` tells how alike both sound, from 0 to 1. */
export type TrocaAprendida = { de: string; para: string; nota: number };

/** `/api/transcricao`, the answer to a GET: nothing is heard for it. */
export type RespostaTranscricao = FalaOuvida | { vazio: true };

/** `/api/transcricao`, to be heard: a task that brings `FalaOuvida` */
export type PedidoTranscricao = {
  caminho: string;
  /** "auto", as without it, finds out; a model "auto" is the most precise one installed. */
  idioma?: string;
  modelo?: string;
  /** Hears the file again. */
  refazer?: boolean;
};

/** `/api/legenda`: a task that brings `LegendasDeFala` */
export type PedidoLegenda = Omit<PedidoTranscricao, 'refazer'> & {
  /** "dinamica" shows so many `palavras` at a time, large; "bloco", as without it, a short line. */
  modo?: string;
  palavras?: number;
  posicao?: string;
  tamanho?: number;
  estilo?: string;
};

export type LegendasDeFala = { textos: CartelaDeFala[]; idioma: string };

/** The fields that a caption made from speech brings; the others are the project's defaults. */
export type CartelaDeFala = Pick<
  Cartela,
  'texto' | 'inicio' | 'fim' | 'posicao' | 'tamanho' | 'cor' | 'estilo' | 'animacao'
> & {
  /** Relative to the card's start. */
  palavras?: PalavraCronometrada[] | null;
  /** One or two words at a time: felt as a rhythm more than read. */
  ritmo?: 'rajada';
};
