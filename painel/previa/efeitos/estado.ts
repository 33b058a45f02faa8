// What the painters of the preview remember between frames, and the start of the GPU colour layers.

import type { Retangulo } from '../../../comum/legendas.ts';
import { elemento } from '../../elementos.ts';
import { CamadaDeCor, QGL } from '../../gl.ts';
import { reexibir } from '../reexibir.ts';

/** Where a card was drawn, with its track's id and its place among that track's cards. */
export type CaixaDeTexto = Retangulo & { trilha: string; indice: number };

/** A canvas that the GPU draws on, and what the GPU holds for it. */
export type Superficie = {
  tela: 'tela-cor' | 'tela-cima';
  placa: CamadaDeCor;
  iniciado: boolean;
  /** Whether the GPU layer can draw. Without it the video shows as it is. */
  gl: boolean;
  /** The id of the look that the GPU has accepted. */
  lutCarregada: string | null;
  /** Likewise the table of a log profile: the profile, "|" and the exposure with two decimals. */
  lutTecCarregada: string | null;
};

type Efeitos = Superficie & {
  /** Of the last repaint, from the bottom up. */
  caixasTexto: CaixaDeTexto[];
  /** The watermark's file, and its picture, which may not have arrived. */
  marcaSrc: string;
  marcaImg: HTMLImageElement | null;
};

const DESLIGADA = { iniciado: false, gl: false, lutCarregada: null, lutTecCarregada: null };

/** The effects on the clip on show, and the canvas that they are drawn on. */
export const EFEITOS: Efeitos = {
  ...DESLIGADA,
  tela: 'tela-cor',
  placa: QGL,
  caixasTexto: [],
  marcaSrc: '',
  marcaImg: null,
};

/**
 * The surface of a cut-out clip over the one on show. On the other canvas it would be mirrored, turned and
 * moved with that clip, and end at the edges of that clip's picture.
 */
export const DE_CIMA: Superficie = { ...DESLIGADA, tela: 'tela-cima', placa: new CamadaDeCor() };

export function iniciarEfeitos(superficie: Superficie = EFEITOS): void {
  if (superficie.iniciado) return;
  superficie.iniciado = true;
  const tela = elemento(superficie.tela);
  ligarPlaca(superficie);
  // The system takes the GPU away at times, as on waking up. Only a page that objects gets it back.
  tela.addEventListener('webglcontextlost', (perda) => {
    perda.preventDefault();
    superficie.gl = false;
    reexibir();
  });
  tela.addEventListener('webglcontextrestored', () => {
    ligarPlaca(superficie);
    reexibir();
  });
}

function ligarPlaca(superficie: Superficie): void {
  superficie.gl = superficie.placa.ligar(elemento(superficie.tela));
  superficie.lutCarregada = superficie.lutTecCarregada = null;
  if (!superficie.gl) console.warn('sem GPU: a prévia mostra a imagem sem a correção de cor');
}
