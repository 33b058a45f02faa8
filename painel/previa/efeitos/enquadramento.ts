// A clip's framing as style values: the compositor moves the picture, and nothing is drawn again.

import { vistaEm } from '../../../comum/camera.ts';
import { deitado, esticamento } from '../../../comum/forma.ts';
import { limitar } from '../../../comum/numeros.ts';
import { type Clipe, duracaoNaTimeline } from '../../../comum/projeto.ts';
import { alcanceDaCamera } from '../../../comum/quadro-das-chaves.ts';
import type { Caixa } from '../../kit/medidas.ts';
import { molduraDoClipe } from '../formas.ts';
import { tempoNoClipe } from './chaves.ts';

/** The box into which the picture is fitted, in fractions of the frame's sides, and its `transform`. */
export type Enquadramento = Caixa & { transformacao: string };

export const SEM_ENQUADRAMENTO: Enquadramento = { largura: 1, altura: 1, transformacao: '' };

/**
 * At timeline second `t`. The export stretches and turns a picture before it fits it, and a style can only do so
 * afterwards: the box is therefore the one that stretch and quarter turn make into the frame, or into as much of the
 * picture as the camera may see.
 */
export function enquadramentoDe(clipe: Clipe, t: number): Enquadramento {
  const moldura = molduraDoClipe(clipe);
  const { proporcao } = moldura;
  const esticado = esticamento(clipe);
  const alcance = alcanceDaCamera(clipe, moldura);
  const [largura, altura] = deitado(clipe)
    ? [alcance.y / proporcao, alcance.x * proporcao]
    : [alcance.x, alcance.y];
  const duracao = duracaoNaTimeline(clipe);
  const { escala, x, y, rotacao, ampliacao } = vistaEm(clipe, tempoNoClipe(clipe, t), moldura, duracao);
  const passos = [
    esticado && `scale(${esticado.x}, ${esticado.y})`,
    clipe.espelhar && 'scaleX(-1)',
    clipe.girar && `rotate(${clipe.girar}deg)`,
    escala !== 1 && `scale(${escala})`,
    // x and y place the camera, so the picture goes the other way. The units are hundredths of the frame.
    (x || y) && `translate(${-x * 100}cqw, ${-y * 100}cqh)`,
    rotacao && `rotate(${rotacao}deg) scale(${ampliacao})`,
  ];
  return {
    largura: largura / (esticado?.x ?? 1),
    altura: altura / (esticado?.y ?? 1),
    // A style applies its last step first.
    transformacao: passos.filter(Boolean).reverse().join(' '),
  };
}

/** The `object-position` that centres a point of a picture that fills the frame, as far as its edges allow. */
export function janelaDoRosto(centro: { x: number; y: number }, imagem: Caixa, quadro: Caixa): string {
  const aumento = Math.max(quadro.largura / imagem.largura, quadro.altura / imagem.altura);
  const lugar = (ponto: number, lado: keyof Caixa): string => {
    const cheia = imagem[lado] * aumento;
    const sobra = cheia - quadro[lado];
    const p = sobra > 1 ? limitar((ponto * cheia - quadro[lado] / 2) / sobra, 0, 1) : 0.5;
    return `${(p * 100).toFixed(2)}%`;
  };
  return `${lugar(centro.x, 'largura')} ${lugar(centro.y, 'altura')}`;
}
