// The preview's window on a picture that follows a face, moved as the render moves its crop.

import type { Clipe } from '../../../comum/projeto.ts';
import { centroEm } from '../../../comum/rosto.ts';
import { APP } from '../../app/estado.ts';
import { elemento } from '../../elementos.ts';
import { janelaDoRosto } from './enquadramento.ts';

/**
 * `dentro` is the second of the clip's file on show. The video's box must have the clip's framing already.
 * The colour layer takes the video's window.
 */
export function enquadrarPreviewPeloRosto(
  video: HTMLVideoElement,
  achado: { c: Clipe; dentro: number } | null,
): void {
  const quadro = elemento('quadro');
  const chaves = achado?.c.rosto?.chaves;
  let janela = '';
  if (achado && chaves?.length && video.videoWidth > 0) {
    const imagem = { largura: video.videoWidth, altura: video.videoHeight };
    const moldura = { largura: video.clientWidth, altura: video.clientHeight };
    janela = janelaDoRosto(centroEm(chaves, achado.dentro), imagem, moldura);
  }
  quadro.classList.toggle('seguir', janela !== '' || APP.projeto.encaixe === 'seguir');
  for (const { style } of [video, elemento('tela-cor')]) style.objectPosition = janela;
}
