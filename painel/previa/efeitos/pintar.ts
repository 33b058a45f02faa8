// Paints one frame of the preview. The video goes on playing as the source of pictures and sound; only
// where a clip needs colour work does the GPU draw its frame again, over it.

import { type Clipe, tempoNoArquivoComReverso } from '../../../comum/projeto.ts';
import { elemento } from '../../elementos.ts';
import { QGL } from '../../gl.ts';
import { transicaoEm } from '../clipes.ts';
import { tempoDoPreview, videoNoAr } from '../estado.ts';
import { temQuadro } from '../relogio.ts';
import { brilhoNoSinal, corDoClipe, forcaDaLut, temEfeitoDeCor } from './cor.ts';
import { transformacaoDe } from './enquadramento.ts';
import { EFEITOS, iniciarEfeitos } from './estado.ts';
import { ehLog, garantirLut, garantirLutTecnica } from './luts.ts';
import { enquadrarPreviewPeloRosto } from './rosto.ts';
import { porSegundaFonte } from './transicao.ts';

/** `clipe` is the video clip on show, null in a gap. */
export function pintarEfeitos(clipe: Clipe | null): void {
  iniciarEfeitos();
  const t = tempoDoPreview();
  const video = videoNoAr();
  const tela = elemento('tela-cor');

  const achado = clipe && { c: clipe, dentro: tempoNoArquivoComReverso(clipe, t - clipe.inicio) };
  enquadrarPreviewPeloRosto(video, achado);
  const transformacao = clipe ? transformacaoDe(clipe, t) : '';
  for (const { style } of [video, tela]) style.transform = transformacao;

  const naPlaca = EFEITOS.gl && colorir(video, clipe, t);
  tela.toggleAttribute('hidden', !naPlaca);
  // Not hidden: it would stop decoding.
  video.style.opacity = naPlaca ? '0' : '';
}

/** Whether the GPU had anything to do, and drew the frame. */
function colorir(video: HTMLVideoElement, clipe: Clipe | null, t: number): boolean {
  const transicao = transicaoEm(t);
  const segunda = porSegundaFonte(transicao);
  if (!clipe) return false;
  const cor = corDoClipe(clipe);
  if (!segunda && !ehLog(clipe.log) && !temEfeitoDeCor(cor)) return false;
  // The tables travel while the picture loads.
  void garantirLut(cor.lut);
  void garantirLutTecnica(clipe.log, clipe.logExposicao);
  const valores = { ...cor, brilho: brilhoNoSinal(cor) };
  return temQuadro(video) && QGL.desenhar(video, valores, forcaDaLut(cor), segunda, transicao?.fracao);
}
