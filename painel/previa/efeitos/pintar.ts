// Paints one frame of the preview. The video goes on playing as the source of pictures and sound; only
// where a clip needs colour work or is cut out does the GPU draw its frame again, over it.

import { numero } from '../../../comum/numeros.ts';
import { type Clipe, tempoNoArquivoComReverso } from '../../../comum/projeto.ts';
import { elemento } from '../../elementos.ts';
import type { Cima } from '../../gl.ts';
import type { CamadaAchada } from '../cena.ts';
import { camadaEm, transicaoEm } from '../clipes.ts';
import { fundoNoAr, tempoDoPreview, videoNoAr } from '../estado.ts';
import { anotarForma } from '../formas.ts';
import { atualizarGizmo } from '../gizmo/alcas.ts';
import { temQuadro } from '../relogio.ts';
import { pintarTextosNoPreview } from '../textos/pintar.ts';
import { temTransparencia } from '../transparencia.ts';
import { porCamada } from './camada.ts';
import { brilhoNoSinal, corDoClipe, forcaDaLut, temEfeitoDeCor } from './cor.ts';
import { enquadramentoDe, SEM_ENQUADRAMENTO } from './enquadramento.ts';
import { atualizarEscopos } from './escopos.ts';
import { DE_CIMA, EFEITOS, iniciarEfeitos, type Superficie } from './estado.ts';
import { garantirLut, garantirLutTecnica } from './luts.ts';
import { medirPalco } from './palco.ts';
import { perfilDe } from './perfil.ts';
import { enquadrarOutroPeloRosto, enquadrarPreviewPeloRosto } from './rosto.ts';
import { misturarFundo, porSegundaFonte } from './transicao.ts';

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

  const camada = clipe && EFEITOS.gl ? camadaEm(t) : null;
  const cima = porCamada(camada);
  const sobrePreto = camada?.sobrePreto ? cima : null;
  const naPlaca = colorir(video, clipe, t, sobrePreto);
  tela.toggleAttribute('hidden', !naPlaca);
  // Transparent instead of hidden: a hidden video would stop decoding.
  video.style.opacity = naPlaca ? '0' : '';
  // The export drops the blurred fill of a cut-out clip with the rest of its background, and gives a logo none.
  const vazado = clipe !== null && temTransparencia(clipe.caminho);
  elemento('quadro').classList.toggle('sobre-preto', vazado || sobrePreto !== null);
  pintarCamada(camada, cima, t);
  pintarTextosNoPreview();
  atualizarEscopos();
}

/** Each layer of the clip's picture is framed by itself: the other layers of the frame must stay in place. */
function enquadrar(camadas: readonly HTMLElement[], clipe: Clipe | null, t: number): void {
  for (const camada of camadas) if (clipe && camada instanceof HTMLVideoElement) anotarForma(clipe, camada);
  const { largura, altura, transformacao } = clipe ? enquadramentoDe(clipe, t) : SEM_ENQUADRAMENTO;
  for (const { style } of camadas) {
    style.setProperty('--largura', String(largura));
    style.setProperty('--altura', String(altura));
    style.setProperty('--enquadramento', transformacao);
  }
}

/** Whether the GPU had anything to do, and drew the frame. */
function colorir(video: HTMLVideoElement, clipe: Clipe | null, t: number, cima: Cima | null): boolean {
  const transicao = transicaoEm(t);
  const segunda = porSegundaFonte(transicao);
  if (transicao && segunda) {
    enquadrar([segunda, elemento('fundo-b')], transicao.b, t);
    enquadrarOutroPeloRosto(segunda, [segunda], { c: transicao.b, dentro: transicao.dentroB });
  }
  misturarFundo(EFEITOS.gl ? segunda : null, transicao?.fracao);
  if (!clipe || !EFEITOS.gl) return false;
  if (!segunda && !cima && !perfilDe(clipe) && !temEfeitoDeCor(corDoClipe(clipe))) return false;
  return desenharClipe(EFEITOS, video, clipe, cima, segunda, transicao?.fracao);
}

/** A clip with holes over the one on show, with its own colour and framing. */
function pintarCamada(camada: CamadaAchada | null, cima: Cima | null, t: number): void {
  const tela = elemento('tela-cima');
  if (!camada || !cima?.sobreNada) {
    tela.toggleAttribute('hidden', true);
    return;
  }
  iniciarEfeitos(DE_CIMA);
  const video = elemento('video-cima');
  enquadrar([video, tela], camada.c, t);
  enquadrarOutroPeloRosto(video, [video, tela], camada);
  tela.toggleAttribute('hidden', !desenharClipe(DE_CIMA, video, camada.c, cima));
}

function desenharClipe(
  superficie: Superficie,
  video: HTMLVideoElement,
  clipe: Clipe,
  cima: Cima | null,
  segunda: HTMLVideoElement | null = null,
  mistura = 0,
): boolean {
  const cor = corDoClipe(clipe);
  // The tables travel while the picture loads.
  void garantirLut(cor.lut, superficie);
  void garantirLutTecnica(perfilDe(clipe), clipe.logExposicao, superficie);
  if (!temQuadro(video)) return false;
  const valores = { ...cor, brilho: brilhoNoSinal(cor) };
  // Two pictures have each a place of their own, and a vignette is that of the frame.
  const palco = segunda || numero(cor.vinheta) > 0 ? medirPalco(video, segunda) : null;
  elemento(superficie.tela).classList.toggle('inteira', palco !== null);
  return superficie.placa.desenhar(video, valores, forcaDaLut(cor), segunda, mistura, cima, palco);
}
