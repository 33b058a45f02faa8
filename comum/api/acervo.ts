// The speech archive: what was said in the person's media files, and where.

import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDoAcervo = {
  'GET /api/acervo': { resposta: RespostaAcervo };
  'GET /api/acervo/buscar': { query: { q: string; limite?: number }; resposta: RespostaBuscarFala };
  'POST /api/acervo/indexar': {
    corpo: PedidoIndexar;
    resposta: RespostaNovaTarefa<{ resultado: ResumoDoAcervo }>;
  };
};

export type RespostaAcervo = EstadoDoAcervo & {
  /** Files of the usual media folders that were not listened to yet. */
  pendentes: number;
};

export type EstadoDoAcervo = {
  arquivos: number;
  /** Those with speech, which can be searched. */
  ouvidos: number;
  /** Of these, how many can't tell the second any more; `aviso` says what helps. */
  semCache: number;
  aviso?: string;
  falhas: number;
  /** The first of them. */
  arquivosComFalha?: { arquivo: string; erro: string }[];
  semFala: number;
  /** Of speech. */
  horas: number;
  palavras: number;
  /** Where all this is kept. */
  arquivo: string;
};

/** The best first. */
export type RespostaBuscarFala = { achados: AchadoNaFala[] };

/** A place where the phrase was heard, or something that sounds like it. */
export type AchadoNaFala = {
  arquivo: string;
  nome: string;
  frase: string;
  /** With some words before and after it. */
  contexto: string;
  /** How alike both sound, from 0 to 1. */
  nota: number;
  exato: boolean;
} & (
  | {
      /** Seconds of the file. */
      tempo: number;
      fim: number;
    }
  | { tempo: null; fim: null; semTempo: true; aviso: string }
);

export type PedidoIndexar = {
  /** The usual media folders without any. */
  pastas?: string | string[];
};

/** What one run over some folders found; the counts are of files. */
export type ResumoDoAcervo = {
  total: number;
  /** In this run, with words. */
  ouvidos: number;
  /** Known already. */
  pulados: number;
  semFala: number;
  falhas: number;
  /** Also those that failed in earlier runs. */
  comErro: number;
  /** Left out for their size. */
  pequenos: number;
  /** In the whole archive. */
  indexados: number;
  aviso?: string;
};
