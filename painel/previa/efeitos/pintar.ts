// Paints one frame of the preview. The video goes on playing as the source of pictures and sound; only
// where a clip needs colour work does the GPU draw its frame again, over it.

import { type Clipe, tempoNoArquivoComReverso } from '../../../comum/projeto.ts';
import { APP } from '../../app/estado.ts';
import { elemento } from '../../elementos.ts';
import { QGL } from '../../gl.ts';
import { transicaoEm } from '../clipes.ts';
import { fundoNoAr, tempoDoPreview, videoNoAr } from '../estado.ts';
import { atualizarGizmo } from '../gizmo/alcas.ts';
import { proporcaoDe } from '../quadro.ts';
import { temQuadro } from '../relogio.ts';
import { pintarTextosNoPreview } from '../textos/pintar.ts';
import { brilhoNoSinal, corDoClipe, forcaDaLut, temEfeitoDeCor } from './cor.ts';
import { enquadramentoDe, SEM_ENQUADRAMENTO } from './enquadramento.ts';
import { atualizarEscopos } from './escopos.ts';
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

  enquadrar([fundoNoAr(), video, tela], clipe, t);
  const achado = clipe && { c: clipe, dentro: tempoNoArquivoComReverso(clipe, t - clipe.inicio) };
  enquadrarPreviewPeloRosto(video, achado);
  atualizarGizmo();

  const naPlaca = EFEITOS.gl && colorir(video, clipe, t);
  tela.toggleAttribute('hidden', !naPlaca);
  // Not hidden: it would stop decoding.
  video.style.opacity = naPlaca ? '0' : '';
  pintarTextosNoPreview();
  atualizarEscopos();
}

/** Each layer of the clip's picture is framed by itself: the other layers of the frame must stay in place. */
function enquadrar(camadas: readonly HTMLElement[], clipe: Clipe | null, t: number): void {
  const { largura, altura, transformacao } = clipe
    ? enquadramentoDe(clipe, t, proporcaoDe(APP.projeto.formato))
    : SEM_ENQUADRAMENTO;
  for (const { style } of camadas) {
    style.setProperty('--largura', String(largura));
    style.setProperty('--altura', String(altura));
    style.setProperty('--enquadramento', transformacao);
  }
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
