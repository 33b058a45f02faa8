// The cut-out layer: keeps its picture and its mask in step with the needle, and tells the GPU how to cut.

import { numero } from '../../../comum/numeros.ts';
import { elemento } from '../../elementos.ts';
import type { Cima } from '../../gl.ts';
import type { CamadaAchada } from '../cena.ts';
import { PLAYER, videoNoAr } from '../estado.ts';
import { porFonteAuxiliar } from '../fonte-auxiliar.ts';
import { descartarMidia } from '../fontes.ts';
import { acompanhar, estacionar, pontoDoQuadro, temQuadro } from '../relogio.ts';

/** Null until picture and mask each hold a frame. The elements that the layer doesn't need are released. */
export function porCamada(camada: CamadaAchada | null): Cima | null {
  const [video, videoDaMascara] = [elemento('video-cima'), elemento('video-mascara')];
  const mascara = camada?.c.recorte?.mascara;
  if (!camada || camada.sobrePreto) descartarMidia(video);
  if (!mascara) descartarMidia(videoDaMascara);
  if (!camada) return null;

  const { c, trilha, sobrePreto } = camada;
  // No browser decodes the lossless grey of a mask.
  if (mascara) PLAYER.exigemProxy.add(mascara);
  const temImagem = sobrePreto || sincronizarCamada(video, c.caminho, camada);
  const temMascara = !mascara || sincronizarCamada(videoDaMascara, mascara, camada);
  if (!temImagem || !temMascara) return null;
  return {
    fonte: sobrePreto ? videoNoAr() : video,
    ...(mascara ? { mascara: videoDaMascara, inverter: Boolean(c.recorte?.inverter) } : { chroma: c.chroma }),
    opacidade: Math.min(numero(trilha.opacidade, 1), numero(c.opacidade, 1)),
    sobrePreto,
    sobreNada: !sobrePreto,
  };
}

/** Keeps the element on this file at the layer's time; true when a frame can be taken from it. */
function sincronizarCamada(video: HTMLVideoElement, caminho: string, camada: CamadaAchada): boolean {
  if (!porFonteAuxiliar(video, caminho)) return false;
  if (PLAYER.tocando && PLAYER.taxa > 0) acompanhar(video, camada, false);
  else estacionar(video, pontoDoQuadro(camada));
  return temQuadro(video);
}
