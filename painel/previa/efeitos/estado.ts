// What the painters of the preview remember between frames, and the start of the GPU colour layer.

import { elemento } from '../../elementos.ts';
import { QGL } from '../../gl.ts';
import { reexibir } from '../reexibir.ts';
import type { Retangulo } from '../textos/pincel.ts';

/** Where a card was drawn, with its track's id and its place among that track's cards. */
export type CaixaDeTexto = Retangulo & { trilha: string; indice: number };

type Efeitos = {
  iniciado: boolean;
  /** Whether the GPU layer can draw. Without it the video shows as it is. */
  gl: boolean;
  /** The id of the look that the GPU has accepted. */
  lutCarregada: string | null;
  /** Likewise the table of a log profile: the profile, "|" and the exposure with two decimals. */
  lutTecCarregada: string | null;
  /** Of the last repaint, from the bottom up. */
  caixasTexto: CaixaDeTexto[];
  /** The watermark's file, and its picture, which may not have arrived. */
  marcaSrc: string;
  marcaImg: HTMLImageElement | null;
};

export const EFEITOS: Efeitos = {
  iniciado: false,
  gl: false,
  lutCarregada: null,
  lutTecCarregada: null,
  caixasTexto: [],
  marcaSrc: '',
  marcaImg: null,
};

export function iniciarEfeitos(): void {
  if (EFEITOS.iniciado) return;
  EFEITOS.iniciado = true;
  const tela = elemento('tela-cor');
  ligarPlaca(tela);
  // The system takes the GPU away at times, as on waking up. Only a page that objects gets it back.
  tela.addEventListener('webglcontextlost', (perda) => {
    perda.preventDefault();
    EFEITOS.gl = false;
    reexibir();
  });
  tela.addEventListener('webglcontextrestored', () => {
    ligarPlaca(tela);
    reexibir();
  });
}

function ligarPlaca(tela: HTMLCanvasElement): void {
  EFEITOS.gl = QGL.ligar(tela);
  EFEITOS.lutCarregada = EFEITOS.lutTecCarregada = null;
  if (!EFEITOS.gl) console.warn('sem GPU: a prévia mostra a imagem sem a correção de cor');
}
