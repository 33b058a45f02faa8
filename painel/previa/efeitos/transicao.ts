// The incoming clip of a transition. Its element is put on the frame that the GPU is to mix in, and is
// never played nor seen.

import { elemento } from '../../elementos.ts';
import type { TransicaoAchada } from '../cena.ts';
import { PLAYER } from '../estado.ts';
import { porFonteAuxiliar } from '../fonte-auxiliar.ts';
import { descartarMidia } from '../fontes.ts';
import { estacionar, pontoDoQuadro, temQuadro } from '../relogio.ts';

/** Seconds that it may be behind while the timeline plays: a seek on every frame would never arrive. */
const FOLGA_TOCANDO = 0.14;

/** The element, once it holds a frame of the incoming clip. Outside a transition it is released. */
export function porSegundaFonte(transicao: TransicaoAchada | null): HTMLVideoElement | null {
  const video = elemento('video-b');
  // A file that fails for good shows as a cut, and is reported when it comes on show.
  if (!transicao || !porFonteAuxiliar(video, transicao.b.caminho)) {
    descartarMidia(video);
    return null;
  }
  const { trilha, b, dentroB } = transicao;
  const ponto = pontoDoQuadro({ trilha, c: b, dentro: dentroB });
  estacionar(video, ponto, PLAYER.tocando ? FOLGA_TOCANDO : undefined);
  return temQuadro(video) ? video : null;
}
