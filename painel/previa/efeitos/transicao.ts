// The incoming clip of a transition. Its element is put on the frame that the GPU is to mix in, and is
// never played nor seen.

import { elemento } from '../../elementos.ts';
import type { TransicaoAchada } from '../cena.ts';
import { PLAYER } from '../estado.ts';
import { porFonteAuxiliar } from '../fonte-auxiliar.ts';
import { descartarMidia } from '../fontes.ts';
import { estacionar, pontoDoQuadro, temQuadro } from '../relogio.ts';
import { temFundo } from '../reserva.ts';

/** Seconds that it may be behind while the timeline plays: a seek on every frame would never arrive. */
const FOLGA_TOCANDO = 0.14;

/** Pixels along a side of the incoming clip's fill, which is blurred anyway. */
const LADO_DO_FUNDO = 64;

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

/** The blurred fill of the incoming clip comes over that of the other as far as the transition has gone. */
export function misturarFundo(segunda: HTMLVideoElement | null, fracao = 0): void {
  const tela = elemento('fundo-b');
  tela.hidden = !segunda || !temFundo();
  if (!segunda || tela.hidden) return;
  const [largura, altura] = [segunda.videoWidth, segunda.videoHeight];
  const reducao = LADO_DO_FUNDO / Math.max(largura, altura);
  Object.assign(tela, {
    width: Math.ceil(largura * reducao),
    height: Math.ceil(altura * reducao),
  });
  tela.getContext('2d')?.drawImage(segunda, 0, 0, tela.width, tela.height);
  tela.style.opacity = String(fracao);
}
