// A clip's framing as style values: the compositor moves the picture, and nothing is drawn again.

import { limitar, numero } from '../../../comum/numeros.ts';
import type { Clipe } from '../../../comum/projeto.ts';
import { tempoNoClipe, transformaEm } from './chaves.ts';

type Lados = { largura: number; altura: number };

/** The `transform` of the picture at timeline second `t`; empty for one that stands as it was fitted. */
export function transformacaoDe(clipe: Clipe, t: number): string {
  const [sx, sy] = [numero(clipe.esticarX, 1) || 1, numero(clipe.esticarY, 1) || 1];
  const esticar = Math.abs(sx - 1) > 0.001 || Math.abs(sy - 1) > 0.001 ? `scale(${sx}, ${sy})` : '';
  if (!clipe.chaves?.length) return esticar;
  const { escala, x, y, rotacao } = transformaEm(clipe, tempoNoClipe(clipe, t));
  // The first is applied last. x and y place the camera, so the picture goes the other way; as in the
  // render they are fractions of what is seen, which the zoom doesn't multiply.
  return `translate(${-x * 100}%, ${-y * 100}%) scale(${escala}) rotate(${rotacao}deg) ${esticar}`.trim();
}

/** The `object-position` that centres a point of a picture that fills the frame, as far as its edges allow. */
export function janelaDoRosto(centro: { x: number; y: number }, imagem: Lados, quadro: Lados): string {
  const aumento = Math.max(quadro.largura / imagem.largura, quadro.altura / imagem.altura);
  const lugar = (ponto: number, lado: keyof Lados): string => {
    const cheia = imagem[lado] * aumento;
    const sobra = cheia - quadro[lado];
    const p = sobra > 1 ? limitar((ponto * cheia - quadro[lado] / 2) / sobra, 0, 1) : 0.5;
    return `${(p * 100).toFixed(2)}%`;
  };
  return `${lugar(centro.x, 'largura')} ${lugar(centro.y, 'altura')}`;
}
