// The shape of each file's picture, learned when the preview first shows it, and with it how a clip fills the frame.

import type { Clipe } from '../../comum/projeto.ts';
import type { Moldura } from '../../comum/quadro-das-chaves.ts';
import { APP } from '../app/estado.ts';
import { VISTAS } from '../app/vistas.ts';
import type { Caixa } from '../kit/medidas.ts';
import { temFonte } from './fontes.ts';
import { encaixeNoPalco, proporcaoDe } from './quadro.ts';
import { temFuros } from './transparencia.ts';

const formas = new Map<string, Caixa>();
const DESCONHECIDA: Caixa = { largura: 0, altura: 0 };

/** Runs on every frame of playback. */
export function anotarForma({ caminho }: Clipe, video: HTMLVideoElement): void {
  const { videoWidth: largura, videoHeight: altura } = video;
  const sabida = formas.get(caminho);
  if (!largura || (sabida?.largura === largura && sabida.altura === altura)) return;
  if (!temFonte(video, caminho)) return;
  formas.set(caminho, { largura, altura });
  // The rows of a selected clip's position reach as far as its picture.
  if (!sabida) VISTAS.pintarInspetor();
}

export function molduraDoClipe({ caminho }: Clipe): Moldura {
  const proporcao = proporcaoDe(APP.projeto.formato);
  const imagem = { ...(formas.get(caminho) ?? DESCONHECIDA), furos: temFuros(caminho) };
  return { proporcao, encaixe: encaixeNoPalco(), imagem };
}
