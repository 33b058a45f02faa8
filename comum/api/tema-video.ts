// From a topic or a ready text to projects that only wait for a review.

import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDoTema = {
  'POST /api/tema-video': {
    corpo: PedidoDeTema;
    /** `erro` tells why there is no result. */
    resposta: RespostaNovaTarefa<{ resultado: VideoDoTema; erro?: string }>;
  };
};

/** With a `tema` a language model writes the script; a `roteiro` is narrated as it is, and wins. */
export type PedidoDeTema = {
  tema?: string;
  roteiro?: string;
  /** One project for each. */
  formatos?: string[];
  /** "ia", "nenhuma" or the path of a file. */
  musica?: string;
  /** Folder with the person's own videos. */
  pasta?: string;
  creditoMusica?: string;
  segundos?: number;
  idioma?: string;
  voz?: string;
  estrutura?: string;
  semente?: number;
  legenda?: string;
  banco?: boolean;
};

export type VideoDoTema = {
  titulo: string;
  fonteRoteiro: 'texto' | 'ia';
  estrutura: string;
  ritmo: string;
  semente: number;
  cenas: { fala: string; busca: string; inicio: number; duracao: number }[];
  duracao: number;
  /** In the order of the formats. `video` is the film, where one was asked for. */
  projetos: { formato: string; projeto: string; video?: string }[];
  /** The file with `textoCreditos`. */
  creditos: string;
  textoCreditos: string;
  /** The number of stock videos. */
  bancoUsado: number;
  avisos?: string[];
  proximoPasso: string;
};
