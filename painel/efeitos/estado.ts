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

/** The elements that have shown a frame of the source they hold. */
const jaMostraram = new WeakSet<HTMLVideoElement>();

export function iniciarEfeitos(): void {
  if (EFEITOS.iniciado) return;
  EFEITOS.iniciado = true;
  EFEITOS.gl = QGL.ligar(elemento('tela-cor'));
  if (!EFEITOS.gl) console.warn('sem GPU: a prévia mostra a imagem sem a correção de cor');
  // A picture that moves by seeks is already seeking again whenever a frame is painted.
  const anotar = ({ target }: Event): unknown => target instanceof HTMLVideoElement && temQuadro(target);
  for (const evento of ['emptied', 'loadeddata', 'seeked'])
    elemento('quadro').addEventListener(evento, anotar, { capture: true });
}

/**
 * Whether the GPU can be given a picture of this element. One that seeks keeps its last frame until the
 * next arrives: dropping the colour meanwhile would make every scrub flicker.
 */
export function temQuadro(video: HTMLVideoElement): boolean {
  if (video.readyState >= video.HAVE_CURRENT_DATA) jaMostraram.add(video);
  else if (video.readyState === video.HAVE_NOTHING) jaMostraram.delete(video);
  return video.videoWidth > 0 && jaMostraram.has(video);
}
