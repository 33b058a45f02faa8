// The colour values that one draw takes, their neutral place, and what the ready looks add to them.

import { CONTROLES_DE_COR, COR_PADRAO, type RodaDeCor } from '../../comum/cor.ts';
import type { Roda } from '../../comum/projeto.ts';
import type { Curvas } from '../curvas.ts';

/** The values that are one number. The vignette is the clip's own, not its colour record's. */
export const ESCALARES = [...CONTROLES_DE_COR, 'vinheta'] as const;
export type Escalar = (typeof ESCALARES)[number];

/** What is missing stands at its neutral place. */
export type ValoresDeCor = Partial<Record<Escalar, number> & Record<RodaDeCor, Roda>> & Curvas;

export const CORES_PADRAO: Readonly<ValoresDeCor> = Object.fromEntries(
  ESCALARES.map((campo) => [campo, neutro(campo)]),
);

/**
 * The render runs a look as a chain of filters that a shader can't repeat; these only lead the same way.
 * Contrast and saturation are factors, the others are added.
 */
export const LOOK_NO_PREVIEW: Readonly<Record<string, ValoresDeCor>> = {
  nenhum: {},
  quente: { temperatura: 0.35 },
  frio: { temperatura: -0.35 },
  cinema: {
    contraste: 1.12,
    saturacao: 0.94,
    sombras: { r: -0.04, g: 0, b: 0.07 },
    altas: { r: 0.06, g: 0, b: -0.05 },
  },
  tealorange: {
    contraste: 1.06,
    saturacao: 1.12,
    sombras: { r: -0.11, g: -0.02, b: 0.16 },
    altas: { r: 0.14, g: 0.02, b: -0.13 },
  },
  vivido: { contraste: 1.14, saturacao: 1.3 },
  pastel: { contraste: 0.9, saturacao: 0.86, brilho: 0.035 },
  vintage: { contraste: 1.05, saturacao: 0.82, temperatura: 0.18 },
  pb: { saturacao: 0, contraste: 1.25 },
};

export function neutro(campo: Escalar): number {
  return campo === 'vinheta' ? 0 : COR_PADRAO[campo];
}
