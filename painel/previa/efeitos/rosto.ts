// The preview's window on a picture that follows a face, moved as the render moves its crop.

import type { Clipe } from '../../../comum/projeto.ts';
import { centroEm } from '../../../comum/rosto.ts';
import { APP } from '../../app/estado.ts';
import { elemento } from '../../elementos.ts';
import { janelaDoRosto } from './enquadramento.ts';

/** `dentro` is the second of the clip's file on show. */
type Mostrado = { c: Clipe; dentro: number };

/** The video's box must have the clip's framing already. The colour layer takes the video's window. */
export function enquadrarPreviewPeloRosto(video: HTMLVideoElement, achado: Mostrado | null): void {
  const janela = achado ? janelaEm(achado, video, video) : '';
  elemento('quadro').classList.toggle('seguir', janela !== '' || APP.projeto.encaixe === 'seguir');
  for (const { style } of [video, elemento('tela-cor')]) style.objectPosition = janela;
}

/** The same for another clip's layers, whose fit can't be a class of the frame: that one follows the clip on show. */
export function enquadrarOutroPeloRosto(
  video: HTMLVideoElement,
  camadas: readonly HTMLElement[],
  mostrado: Mostrado,
): void {
  const janela = janelaEm(mostrado, video, video);
  const cobre = janela !== '' || ['cortar', 'seguir'].includes(APP.projeto.encaixe);
  for (const { classList, style } of camadas) {
    classList.toggle('cobre', cobre);
    style.objectPosition = janela;
  }
}

/** Empty for a clip that follows no face, and while the video doesn't know its size. */
function janelaEm({ c, dentro }: Mostrado, video: HTMLVideoElement, caixa: HTMLElement): string {
  const chaves = c.rosto?.chaves;
  if (!chaves?.length || !video.videoWidth) return '';
  const imagem = { largura: video.videoWidth, altura: video.videoHeight };
  const moldura = { largura: caixa.clientWidth, altura: caixa.clientHeight };
  return janelaDoRosto(centroEm(chaves, dentro), imagem, moldura);
}
