// The incoming clip of a transition. Its element is put on the frame that the GPU is to mix in, and is
// never played nor seen.

import { elemento } from '../../elementos.ts';
import type { TransicaoAchada } from '../cena.ts';
import { PLAYER } from '../estado.ts';
import { descartarMidia, fonteDe, recorrerAoProxy, temFonte } from '../fontes.ts';
import { exigirFonte } from '../proxies.ts';
import { reexibir } from '../reexibir.ts';
import { estacionar, pontoDoQuadro, temQuadro } from '../relogio.ts';

/** Seconds that it may be behind while the timeline plays: a seek on every frame would never arrive. */
const FOLGA_TOCANDO = 0.14;

/** The element, once it holds a frame of the incoming clip. Outside a transition it is released. */
export function porSegundaFonte(transicao: TransicaoAchada | null): HTMLVideoElement | null {
  const video = elemento('video-b');
  if (!transicao || !exigirFonte(transicao.b.caminho)) {
    descartarMidia(video);
    return null;
  }
  const { trilha, b, dentroB } = transicao;
  if (!temFonte(video, b.caminho)) abrir(video, b.caminho);
  // A file that fails for good shows as a cut, and is reported when it comes on show.
  if (recorrerAoProxy(video, b.caminho)) {
    descartarMidia(video);
    return porSegundaFonte(transicao);
  }
  const ponto = pontoDoQuadro({ trilha, c: b, dentro: dentroB });
  estacionar(video, ponto, PLAYER.tocando ? FOLGA_TOCANDO : undefined);
  return temQuadro(video) ? video : null;
}

function abrir(video: HTMLVideoElement, caminho: string): void {
  video.onloadeddata = video.onseeked = video.onerror = reexibir;
  video.src = fonteDe(caminho);
}
