// The layer over the graded picture: a clip that is cut out by a mask or by a key colour, or is see-through in places.

import { numero } from '../../comum/numeros.ts';
import type { Chroma } from '../../comum/projeto.ts';
import { CHROMA_PADRAO, normalizarChroma } from '../../comum/recorte.ts';
import type { ValoresDeUniformes } from './programa.ts';
import { enviarImagem, type Imagem, tamanhoDe } from './texturas.ts';

export type Cima = {
  /** When this is the graded picture itself, the layer keeps that grade. */
  fonte: Imagem;
  /** Grey, white where the layer stays. It wins over `chroma`. */
  mascara?: Imagem | null;
  chroma?: Partial<Chroma> | null;
  inverter?: boolean;
  /** The mask tells where `fonte` was see-through before it was laid on black, and its colours are to be as before. */
  furos?: boolean;
  opacidade?: number;
  espelhar?: boolean;
  /** The project's fit. */
  encaixe?: string;
  /** The layer is the clip on show itself, which the render sets over black. */
  sobrePreto?: boolean;
  /** Only the layer is drawn: the surface is see-through where the layer is cut away. */
  sobreNada?: boolean;
};

const ALFA = { daMascara: 1, doChroma: 2 };

/** Uploads the layer's pictures and gives its uniforms. `proporcao` is that of `base`, the graded picture. */
export function enviarCima(
  gl: WebGL2RenderingContext,
  cima: Cima | null | undefined,
  base: Imagem,
  proporcao: number,
): ValoresDeUniformes {
  const tamanho = tamanhoDe(cima?.fonte);
  const mascara = tamanhoDe(cima?.mascara) && cima?.mascara;
  if (!cima || !tamanho || !(mascara || cima.chroma?.cor)) return { temCima: false, comFuros: false };

  const cimaPropria = cima.fonte === base;
  if (!cimaPropria) enviarImagem(gl, 'quadroCima', cima.fonte);
  if (mascara) enviarImagem(gl, 'mascaraCima', mascara);
  const { cor, similaridade, suavidade } = normalizarChroma(cima.chroma) ?? CHROMA_PADRAO;
  const escala = escalaDaCamada(tamanho[0] / tamanho[1] / proporcao, cima.encaixe || 'cortar');
  return {
    temCima: true,
    cimaPropria,
    sobreNada: Boolean(cima.sobreNada),
    alfaCima: mascara ? ALFA.daMascara : ALFA.doChroma,
    geoCima: [...escala, cima.espelhar ? 1 : 0, cima.sobrePreto ? 1 : 0],
    chromaCor: [1, 3, 5].map((i) => Number.parseInt(cor.slice(i, i + 2), 16) / 255),
    chromaAjuste: [similaridade, suavidade],
    opacidadeCima: numero(cima.opacidade, 1),
    inverterCima: Boolean(cima.inverter),
    comFuros: Boolean(cima.furos),
  };
}

/** How much of the layer the frame spans, for a layer that is `maisLarga` times as wide in shape. */
function escalaDaCamada(maisLarga: number, encaixe: string): [number, number] {
  const cobre = encaixe === 'cortar' || encaixe === 'seguir';
  const pelaAltura = cobre ? maisLarga > 1 : maisLarga <= 1;
  return pelaAltura ? [1 / maisLarga, 1] : [1, maisLarga];
}
