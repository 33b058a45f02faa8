// What the render core hands the montage, and what it gets back.

import type { Cartela, Clipe } from '../../../../comum/projeto/tipos.ts';
import type { MedidaDaVoz } from '../../clipe/audio-cadeia.ts';
import type { InfoDeMidia } from '../../programas/sonda.ts';

/** Where the main run finds the picture and sound of one clip. */
export type FonteDeClipe = {
  /** ffmpeg's input number. */
  entrada: number;
  /**
   * The clip's piece in seconds of an input that it may share with others of its track, which then follow
   * each other in the file as on the track; null for an input of its own, which holds exactly the piece.
   */
  trecho: {
    de: number;
    ate: number;
    /** Where the picture stands still at times: the frame on the screen at `de`, and the rate to fill it to. */
    esparso?: { quadro: number; taxa: number };
  } | null;
  /** Seconds behind `trecho` that the picture reads, too, for a filter that looks ahead. */
  adiante?: number | undefined;
  /** The file ends before `trecho` does, and its last picture stands. */
  acaba?: boolean;
  /** The second of the input at which its sound begins, where ffmpeg may lose that time. */
  inicioDoSom?: number;
  /** Filters that read the piece of the picture, in place of `trecho`, and the same frames of its mask. */
  grade?: { imagem: string[]; mascara: string[] } | undefined;
  /** The input of the cut-out mask. Without `grade` it holds exactly the piece. */
  mascara: number | null;
  /** Set where only the mask's times are rounded to milliseconds: the second of its file at which it is opened. */
  mascaraArredondadaDesde?: number | undefined;
  /** Of the file that the run reads, after freezes, reversals and upscales. */
  info: InfoDeMidia;
  /** The file's picture may let through what lies behind it. */
  transparente?: boolean;
  /** Of a clip whose sound is treated. */
  voz?: MedidaDaVoz | undefined;
  /** Seconds on the timeline. */
  duracao: number;
  /** The clip of the same track that ends where this one plays on. */
  continua?: Clipe | undefined;
};

/** The inputs of one run of ffmpeg. */
export type Entradas = {
  /** All of ffmpeg's arguments for its inputs so far. */
  args(): string[];
  /** Adds an input and gives its number. */
  novaEntrada(args: string[]): number;
  /** Clips are told apart by identity: ids may repeat. */
  fonteDe(clipe: Clipe): FonteDeClipe;
  /** The inputs of another run, which reads only these of the project's clips. */
  apenas(clipes: ReadonlySet<Clipe>): Entradas;
};

export type ContextoDeMontagem = Entradas & {
  L: number;
  A: number;
  fps: number;
  /** Pixel format of the whole graph. */
  pix: string;
  /** The output keeps an alpha plane: gaps stay transparent. */
  fundoTransparente: boolean;
  /** The output wants Rec.709 tags on its frames. */
  tags709: boolean;
  /** The output carries no sound. */
  semAudio: boolean;
  /** A card drawn as one image, with its size and its top-left corner in the frame. */
  textoPng(cartela: Cartela): Promise<ImagemDeCartela>;
  /** A free path for a file that goes with the render. */
  temporario(nome: string, ext: string): Promise<string>;
  /** Runs ffmpeg to its end for a file of so many seconds that the main run reads. */
  executar(args: string[], segundos: number): Promise<unknown>;
  /** Hears what part of the texts is drawn. */
  aoDesenhar?(parte: number): Promise<void>;
  /** A warning line for the person. */
  aviso(linha: string): void;
  /** How many clips one run may hold, where a measurement wants other limits than the render's. */
  limites?: Limites;
};

/** In clips of 1080p. */
export type Limites = {
  /** A film with no more than these is one graph. */
  grafo: number;
  /** Of the picture's batches that are in memory at one time, together. */
  lotes: number;
};

/** Some neighbouring clips of a track, in a run of ffmpeg of their own. */
export type Lote = { entradas: string[]; partes: string[]; rotulo: string };

/** Gives exactly so many bytes of bare frames in the format `pix`. */
export type LoteDeImagem = Lote & { pix: string; bytes: number };

/** Is to be written to `arquivo`, a WAV file of so many seconds. */
export type LoteDeSom = Lote & { arquivo: string; segundos: number };

type ImagemDeCartela = { arquivo: string; largura: number; altura: number; x: number; y: number };

export type Montagem = {
  /** ffmpeg's arguments for the inputs of the main run. */
  entradas: string[];
  /** The graph's lines, to be joined with ";". */
  partes: string[];
  rotuloVideo: string;
  /** Null when the film has no sound. */
  rotuloAudio: string | null;
  /** Seconds. */
  duracaoTotal: number;
  /** The first line of the sound, which reads nothing but inputs and labels of its own lines. */
  iAudio: number;
  /** The first of `entradas`, which are all that the sound reads. */
  entradasDoSom: string[];
  /** What has to be written before the sound can be read. */
  lotesDeSom: LoteDeSom[];
  /** For each pipe that the main run reads, from descriptor 3 on: the batches that fill it in turn. */
  canos: LoteDeImagem[][];
};
