// What the painters of the preview remember between frames, and the start of the GPU colour layer.

import { elemento } from '../elementos.ts';
import { QGL } from '../gl.ts';

type Efeitos = {
  iniciado: boolean;
  /** Whether the GPU layer could be started. Without it the video shows as it is. */
  gl: boolean;
  /** The id of the look that the GPU has accepted. */
  lutCarregada: string | null;
  /** Likewise the table of a log profile: the profile, "|" and the exposure with two decimals. */
  lutTecCarregada: string | null;
};

export const EFEITOS: Efeitos = { iniciado: false, gl: false, lutCarregada: null, lutTecCarregada: null };

export function iniciarEfeitos(): void {
  if (EFEITOS.iniciado) return;
  EFEITOS.iniciado = true;
  EFEITOS.gl = QGL.ligar(elemento('tela-cor'));
  if (!EFEITOS.gl) console.warn('sem GPU: a prévia mostra a imagem sem a correção de cor');
}
