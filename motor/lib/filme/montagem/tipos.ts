// What the render core hands the montage, and what it gets back.

import type { Cartela, Clipe } from '../../../../comum/projeto/tipos.ts';
import type { InfoDeMidia } from '../../programas/sonda.ts';

/** Where the main run finds the picture and sound of one clip. */
export type FonteDeClipe = {
  /** ffmpeg's input number. */
  entrada: number;
  /**
   * The clip's piece in seconds of an input that it may share with others of its track, which then follow
   * each other in the file as on the track; null for an input of its own, which holds exactly the piece.
   */
  trecho: { de: number; ate: number } | null;
  /** The input of the cut-out mask, which holds exactly the piece. */
  mascara: number | null;
  /** Of the file that the run reads, after freezes, reversals and upscales. */
  info: InfoDeMidia;
  /** The file's picture may let through what lies behind it. */
  transparente?: boolean;
  /** Seconds on the timeline. */
  duracao: number;
};

export type ContextoDeMontagem = {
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
  /** Clips are told apart by identity: ids may repeat. */
  fonteDe(clipe: Clipe): FonteDeClipe;
  /** A card drawn as one image, with its size and its top-left corner in the frame. */
  textoPng(cartela: Cartela): Promise<ImagemDeCartela>;
  /** Adds an input to the run and gives its number. */
  novaEntrada(args: string[]): number;
  /** A free path for a file that goes with the render. */
  temporario(nome: string, ext: string): Promise<string>;
  /** Runs ffmpeg to its end for a file of so many seconds that the main run reads. */
  executar(args: string[], segundos: number): Promise<unknown>;
  /** A warning line for the person. */
  aviso(linha: string): void;
};

export type ImagemDeCartela = { arquivo: string; largura: number; altura: number; x: number; y: number };

export type Montagem = {
  /** The graph's lines, to be joined with ";". */
  partes: string[];
  rotuloVideo: string;
  /** Null when the film has no sound. */
  rotuloAudio: string | null;
  /** Seconds. */
  duracaoTotal: number;
  /** The first line of the sound, which reads nothing but inputs and labels of its own lines. */
  iAudio: number;
};
