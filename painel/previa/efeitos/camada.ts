// The layer with holes: keeps its picture and its mask in step with the needle, and tells the GPU how to cut.

import { numero } from '../../../comum/numeros.ts';
import { elemento } from '../../elementos.ts';
import type { Cima } from '../../gl.ts';
import type { CamadaAchada } from '../cena.ts';
import { PLAYER, videoNoAr } from '../estado.ts';
import { porFonteAuxiliar, porFuros } from '../fonte-auxiliar.ts';
import { descartarMidia } from '../fontes.ts';
import { acompanhar, estacionar, pontoDoQuadro, temQuadro } from '../relogio.ts';

/** Null until picture and mask each hold a frame. The elements that the layer doesn't need are released. */
export function porCamada(camada: CamadaAchada | null): Cima | null {
  const [video, videoDaMascara] = [elemento('video-cima'), elemento('video-mascara')];
  const temMascara = Boolean(camada?.furos || camada?.c.recorte?.mascara);
  if (!camada || camada.sobrePreto) descartarMidia(video);
  if (!temMascara) descartarMidia(videoDaMascara);
  if (!camada) return null;

  const { c, trilha, sobrePreto, furos } = camada;
  // Only its proxy lays a see-through film on black, from which the GPU takes its colours.
  if (furos) PLAYER.exigemProxy.add(c.caminho);
  const imagemPronta = sobrePreto || (porFonteAuxiliar(video, c.caminho) && sincronizar(video, camada));
  const mascaraPronta =
    !temMascara || (porMascara(videoDaMascara, camada) && sincronizar(videoDaMascara, camada));
  if (!imagemPronta || !mascaraPronta) return null;
  return {
    fonte: sobrePreto ? videoNoAr() : video,
    ...(temMascara
      ? { mascara: videoDaMascara, inverter: Boolean(c.recorte?.inverter), furos }
      : { chroma: c.chroma }),
    opacidade: Math.min(numero(trilha.opacidade, 1), numero(c.opacidade, 1)),
    sobrePreto,
    sobreNada: !sobrePreto,
  };
}

function porMascara(video: HTMLVideoElement, { c, furos }: CamadaAchada): boolean {
  const mascara = c.recorte?.mascara;
  if (furos || !mascara) return porFuros(video, c.caminho);
  // No browser decodes its lossless grey.
  PLAYER.exigemProxy.add(mascara);
  return porFonteAuxiliar(video, mascara);
}

/** Keeps the element at the layer's time; true when a frame can be taken from it. */
function sincronizar(video: HTMLVideoElement, camada: CamadaAchada): boolean {
  if (PLAYER.tocando && PLAYER.taxa > 0) acompanhar(video, camada, false);
  else estacionar(video, pontoDoQuadro(camada));
  return temQuadro(video);
}
