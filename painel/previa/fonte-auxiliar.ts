// The elements that are never seen and only hand their frames to the GPU: the incoming clip of a
// transition, a layer with holes and its mask.

import { endereco } from '../app/motor.ts';
import { pedirOutraVez } from '../app/outra-vez.ts';
import { PLAYER } from './estado.ts';
import { descartarMidia, fonteDe, recorrerAoProxy, temFonte } from './fontes.ts';
import { exigirFonte } from './proxies.ts';
import { reexibir, reexibirComQuadro } from './reexibir.ts';

/**
 * Whether the element holds this file; it is emptied while the file's proxy is being made. Every frame that
 * arrives shows the preview again, so that it is seen with the needle at rest too.
 */
export function porFonteAuxiliar(video: HTMLVideoElement, caminho: string): boolean {
  if (!exigirFonte(caminho)) {
    descartarMidia(video);
    return false;
  }
  if (!temFonte(video, caminho)) {
    video.onloadeddata = video.onseeked = reexibirComQuadro;
    video.onerror = reexibir;
    video.src = fonteDe(caminho);
  }
  if (!recorrerAoProxy(video, caminho)) return true;
  descartarMidia(video);
  return porFonteAuxiliar(video, caminho);
}

/** The same for the film of the places in which a file's picture is see-through. One that fails is asked for anew later. */
export function porFuros(video: HTMLVideoElement, caminho: string): boolean {
  const v = PLAYER.regravados.get(caminho);
  const src = endereco('/api/furos', { f: caminho, ...(v && { v }) });
  if (video.getAttribute('src') !== src) {
    video.onloadeddata = video.onseeked = reexibirComQuadro;
    video.onerror = () =>
      pedirOutraVez(src, () => {
        if (video.error && video.getAttribute('src') === src) descartarMidia(video);
        reexibir();
      });
    video.src = src;
  }
  return !video.error;
}
