// The colours of a clip, and how they change or go to another one. The gallery of looks, copied colours, presets and
// an agent's tools all ask here, so that no clip ever wears a ready look (`filtro`) and a LUT at once.

import { completarCor } from '../cor.ts';
import type { Clipe, Cor } from '../projeto/tipos.ts';

/**
 * What goes from one clip to another: its look, and not the profile of its camera, which tells what was recorded. `cor` alone is
 * what presets of earlier versions hold: the rest of the clip's colours stays.
 */
export type Cores = { cor: Cor } & Partial<Pick<Clipe, 'filtro' | 'vinheta'>>;

/** A copy that shares nothing with the clip. */
export function copiarCores({ cor, filtro, vinheta }: Clipe): Required<Cores> {
  return { cor: completarCor(cor), filtro, vinheta };
}

export function colarCores(clipe: Clipe, { cor, ...outras }: Cores): void {
  Object.assign(clipe, outras);
  mudarCor(clipe, cor);
}

/** Fields that are missing stay as they are. A LUT takes the place of a ready look. */
export function mudarCor(clipe: Clipe, campos: Partial<Cor>): void {
  clipe.cor = completarCor({ ...clipe.cor, ...campos });
  if (campos.lut) clipe.filtro = 'nenhum';
}

/** A ready look takes the place of a LUT; `nenhum` is none. */
export function porFiltro(clipe: Clipe, filtro: string): void {
  clipe.filtro = filtro;
  if (filtro !== 'nenhum' && clipe.cor?.lut) clipe.cor.lut = '';
}

/** What decides how a single frame of a clip looks in the film, but for the piece of it that the film shows. */
export type Aparencia = ReturnType<typeof aparenciaDe>;

export function aparenciaDe(clipe: Clipe) {
  const { girar, espelhar, esticarX, esticarY, limparIA, ...outros } = clipe;
  const { cor, filtro, vinheta, log, logExposicao } = outros;
  return { girar, espelhar, esticarX, esticarY, limparIA, cor, filtro, vinheta, log, logExposicao };
}
