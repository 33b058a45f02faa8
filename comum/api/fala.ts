// Speech as words, as captions and as text files, and what the program has learned about it. Times are
// seconds of the media file, unless a field says otherwise.

import type { RespostaOk } from '../api.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDaFala = {
  /** Only what was heard before: nothing is heard for it. */
  'GET /api/transcricao': {
    /** `quantas` asks for a reading of exactly so many words, in any language and as they were heard. */
    query: Omit<PedidoTranscricao, 'refazer' | 'filme'> & { quantas?: number };
    resposta: RespostaTranscricao;
  };
  'POST /api/transcricao': { corpo: PedidoTranscricao; resposta: RespostaNovaTarefa<FalaOuvida> };
  'POST /api/legenda': { corpo: PedidoLegenda; resposta: RespostaNovaTarefa<LegendasDeFala> };
  'GET /api/aprendizado': { resposta: RespostaAprendizado };
  'POST /api/aprendizado': { corpo: PedidoAprendizado; resposta: RespostaAprendido };
  'GET /api/srt': { query: { arquivo: string }; resposta: RespostaSrtLido };
  /** Writes the file among the deliveries. */
  'POST /api/srt': { corpo: PedidoEscreverSrt; resposta: RespostaSrtEscrito };
};

/** What was heard, and what the person's own vocabulary made of it. */
export type FalaOuvida = {
  /** One that was corrected may stand for several that were heard. */
  palavras: PalavraFalada[];
  /**
   * Where the file holds speech, in order, whether or not words were heard there: a cut beside the words must not take
   * it. Readings of earlier formats don't tell.
   */
  comVoz?: TrechoFalado[];
  texto: string;
  /** Nothing had to be heard for this answer. */
  doCache: boolean;
  /** The language heard. */
  idioma: string;
  /** The file alone doesn't tell it for sure. Ask again once the film's other files are heard: they may tell another one. */
  idiomaChutado?: true;
  confianca: ConfiancaNaFala;
  trocas: TrocaAprendida[];
  /** Words that were left alone; `em` is the place of the first one. */
  sugestoes: (TrocaAprendida & { em: number; motivo: string })[];
};

export type PalavraFalada = PalavraCronometrada & {
  corrigido?: true;
  /** How loud the file is while it is said, in dBFS. Readings of earlier formats don't tell. */
  nivel?: number;
};

export type TrechoFalado = { de: number; ate: number };

/** From 0 to 1, or null when it can't be told. */
export type ConfiancaNaFala =
  | { media: number; fracas: number; veredito: string; sugereModeloMaior: boolean }
  | { media: null; veredito: null };

/** `nota` tells how alike both sound, from 0 to 1. */
export type TrocaAprendida = { de: string; para: string; nota: number };

export type RespostaTranscricao = FalaOuvida | { vazio: true };

export type PedidoTranscricao = {
  caminho: string;
  /** "auto", as without it, finds out. */
  idioma?: string;
  /** "auto", as without it, is the most precise one installed, "rapido" the fastest. */
  modelo?: string;
  /** Hears the file again. */
  refazer?: boolean;
  /** The files of the film that it is heard for: a take that doesn't tell its language is heard in that of the others. */
  filme?: string[];
};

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
  /** The same of a card that is drawn as a whole. */
  _ditas?: PalavraCronometrada[] | undefined;
  /** One or two words at a time: felt as a rhythm more than read. */
  ritmo?: 'rajada';
};

/** What counts most comes first. */
export type RespostaAprendizado = {
  /** The person's own terms, and what recognition made of them. */
  lexico: { termo: string; contagem: number; variantes: string[] }[];
  /** `contexto` holds the words around it for which it was taught. */
  correcoes: { ouvido: string; correto: string; contexto: string | null; contagem: number }[];
  /** How the person likes their captions; null until they exported some. */
  estilo: {
    palavrasPorCartela: number;
    duracaoMedia: number;
    posicao: string;
    estilo: string;
    tamanho: number;
    fonte: string;
    amostras: number;
  } | null;
  /** Over everything that was heard; `baixas` counts what was hardly understood. */
  confianca: { amostras: number; media: number; baixas: number };
  /** The newest first; `quando` in milliseconds since 1970. */
  historico: { de: string; para: string; contexto: string | null; quando: number }[];
};

/** What there is to learn or to forget, in this order. */
export type PedidoAprendizado = {
  /** A caption's text before and after the person edited it. With `desfeita`, they have undone that edit. */
  antes?: string;
  depois?: string;
  vizinhas?: CartelasVizinhas;
  desfeita?: boolean;
  /** `antes` with what was heard in the words that were edited, where an earlier edit has written others. */
  ouvido?: string;
  termo?: string;
  correcao?: { de: string; para: string; contexto?: string };
  /** All captions of a project that is exported. */
  cartelas?: object[];
  /** With the corrections that lead to it. */
  esquecerTermo?: string;
  /** The correction's place in the list that a GET gave. */
  esquecerCorrecao?: number;
  esquecerTudo?: boolean;
};

/** What the captions before and after it say, as far as it matters: a caption may hold a single word. */
export type CartelasVizinhas = { antes: string; depois: string };

export type RespostaAprendido = RespostaOk & {
  /** From the edit. */
  aprendidos: TrocaAprendida[];
  /** How many terms are known now. */
  termos: number;
};

export type PedidoEscreverSrt = { textos: object[]; nome?: string };

export type RespostaSrtEscrito = RespostaOk & {
  arquivo: string;
  quantas: number;
  /** Cards without text or without any length. */
  puladas: number;
};

/** A cue of a caption file; `linhas` are there when its text has several. */
export type LegendaLida = { texto: string; inicio: number; fim: number; linhas?: string[] };

export type RespostaSrtLido = {
  textos: LegendaLida[];
  ignorados: { bloco: string; motivo: string }[];
};
