// Covers: the best frames of a video, titles out of its speech, and the finished pictures. Times are seconds
// of the video file.

import type { Bytes } from '../api.ts';
import type { EstiloDeCapa, FormatoDeCapa, PosicaoDoTitulo } from '../capa.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { RespostaNovaTarefa } from './tarefas.ts';

export type RotasDaCapa = {
  /** The engine chooses the frames and draws the covers. */
  'POST /api/capa': { corpo: PedidoCapa; resposta: CapasCriadas };
  'POST /api/capa/quadros': { corpo: PedidoQuadrosDeCapa; resposta: RespostaNovaTarefa<EscolhaDeQuadros> };
  'POST /api/capa/titulos': { corpo: PedidoTitulosDeCapa; resposta: RespostaNovaTarefa<TitulosDeCapa> };
  /**
   * A JPEG of the frame at second `t`, at most `w` pixels wide (160 to 3840, 1920 without it). With the `Aparencia` of a
   * clip, as JSON, it is the frame that this clip shows in the film.
   */
  'GET /api/capa/quadro': {
    query: { f: string; t: number; w?: number; aparencia?: string };
    resposta: Bytes;
  };
  /** Keeps a cover that the page drew among the deliveries. */
  'POST /api/capa/salvar': { corpo: PedidoSalvarCapa; resposta: CapaSalva };
};

export type PedidoCapa = {
  video: string;
  /** At most three lines; emoji are left out. */
  titulo?: string;
  formato?: FormatoDeCapa;
  estilo?: EstiloDeCapa;
  /** From 1 to 6; 3 without it. */
  quantas?: number;
  posicao?: PosicaoDoTitulo;
  /** An id or a name of the catalogue. */
  fonte?: string;
  /** "#RRGGBB", of the letters and of the block behind them. */
  cor?: string;
  corDestaque?: string;
  /** The files are "<nome>-capa-<n>.png" in `pasta`: by default the video's name, in its folder. */
  nome?: string;
  pasta?: string;
};

/** `formato` is the format's name as it is shown, not its id. */
export type ArquivoDeCapa = { arquivo: string; largura: number; altura: number; formato: string };

export type Capa = ArquivoDeCapa & { estilo: EstiloDeCapa; avisos?: string[] };

export type CapasCriadas = {
  /** The best first. One that was drawn from a discarded frame has no `nota`. */
  capas: (Capa & Omit<MedidaDeQuadro, 'contraste'> & { segundo: number; nota?: number })[];
  duracao: number;
  analisados: number;
  descartados: QuadroDescartado[];
  /** No frame was good, so the covers show discarded ones. */
  semCandidatoBom: boolean;
  /** Holds the frames that were looked at. */
  pastaTrabalho: string;
};

/** Null for what could not be read. */
export type MedidaDeQuadro = {
  /** Mean luma: 16 is black and 235 white. */
  brilho: number | null;
  /** Levels between the lights and the shadows. */
  contraste: number | null;
  /** The larger, the further out of focus. */
  borrao: number | null;
};

export type QuadroDescartado = { segundo: number; motivo: 'escuro demais' | 'estourado' | 'fora de foco' };

/** The strongest stretch of the speech. */
export type GanchoDeCapa = { de: number; ate: number };

export type PedidoQuadrosDeCapa = {
  video: string;
  /** Held between 1 and 10; 6 without it. */
  quantos?: number;
  gancho?: GanchoDeCapa | null;
  /** What the film plays of the video, in order: all of it without them. A cover promises nothing else. */
  trechos?: Trecho[];
};

export type EscolhaDeQuadros = {
  /** The best first. */
  quadros: QuadroDeCapa[];
  descartados: QuadroDescartado[];
  duracao: number;
  /** No measure of faces took part in the choice. */
  semRosto: boolean;
};

export type QuadroDeCapa = MedidaDeQuadro & {
  /** From 1. */
  posicao: number;
  segundo: number;
  nota: number;
  /** Texts of the interface, for the page to translate. */
  motivos: ('nítido e bem exposto' | 'no trecho do gancho' | 'rosto grande' | 'rosto visível')[];
  /** Centre and size, as fractions of the frame. */
  rosto: { cx: number; cy: number; w: number; h: number } | null;
};

export type PedidoTitulosDeCapa = {
  video: string;
  idioma?: string;
  modelo?: string;
  trechos?: Trecho[];
};

export type TitulosDeCapa = {
  /** At most three. */
  titulos: TituloSugerido[];
  gancho: GanchoDeCapa | null;
  /** Says so when nobody speaks. */
  aviso: string | null;
  /** How many were heard. */
  palavras: number;
  idioma: string;
};

export type TituloSugerido = {
  texto: string;
  tipo: 'pergunta' | 'numero' | 'gancho' | 'frase-forte';
  de: number;
  ate: number;
  /** The whole phrase as it was said, from `de` to `ate`. */
  frase: string;
  pontos: number;
};

export type PedidoSalvarCapa = {
  formato: FormatoDeCapa;
  /** "data:image/png;base64,…", of exactly the format's size. */
  png: string;
  nome?: string;
  /** Without it, a name that is taken gets a number. */
  sobrescrever?: boolean;
  /** Shows the file in the system's file browser. */
  revelar?: boolean;
};

/** `tamanho` in bytes. */
export type CapaSalva = ArquivoDeCapa & { tamanho: number };
