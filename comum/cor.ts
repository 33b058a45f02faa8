// A clip's colour record: its neutral place, and which of its controls ask for work. An empty chain
// costs less than a neutral one, so page and render both leave out what nobody moved.

import type { Cor, Roda } from './projeto/tipos.ts';
import { copiar, emBranco, registro, sobre } from './registro.ts';

export const COR_PADRAO: Readonly<Cor> = {
  lut: '',
  lutForca: 1,
  temperatura: 0,
  tint: 0,
  exposicao: 0,
  brilho: 0,
  contraste: 1,
  gama: 1,
  pretos: 0,
  brancos: 1,
  sombras: { r: 0, g: 0, b: 0 },
  medios: { r: 0, g: 0, b: 0 },
  altas: { r: 0, g: 0, b: 0 },
  matiz: 0,
  saturacao: 1,
  vibrance: 0,
  curvaM: '',
  curvaR: '',
  curvaG: '',
  curvaB: '',
};

/** The controls that are one number, in the order of the record. */
export const CONTROLES_DE_COR = [
  'temperatura',
  'tint',
  'exposicao',
  'brilho',
  'contraste',
  'gama',
  'pretos',
  'brancos',
  'matiz',
  'saturacao',
  'vibrance',
] as const;
export const RODAS_DE_COR = ['sombras', 'medios', 'altas'] as const;
export const CURVAS_DE_COR = ['curvaM', 'curvaR', 'curvaG', 'curvaB'] as const;

export type ControleDeCor = (typeof CONTROLES_DE_COR)[number];
export type RodaDeCor = (typeof RODAS_DE_COR)[number];

/** A copy that shares nothing with the record, and has every field: what is missing is neutral. */
export function completarCor(parcial: unknown): Cor {
  const cor = sobre(COR_PADRAO, copiar(registro(parcial)));
  for (const roda of RODAS_DE_COR) cor[roda] = sobre(COR_PADRAO[roda], registro(cor[roda]));
  return cor;
}

/** Does the record ask for any work? The LUT's strength alone doesn't. */
export function corAtiva(cor: Partial<Cor> | null | undefined): boolean {
  if (!cor) return false;
  return (
    Boolean(cor.lut) ||
    CONTROLES_DE_COR.some((controle) => controleMexido(cor, controle)) ||
    RODAS_DE_COR.some((roda) => rodaMexida(cor, roda)) ||
    CURVAS_DE_COR.some((curva) => Boolean(cor[curva]))
  );
}

export function controleMexido(cor: Partial<Cor>, controle: ControleDeCor): boolean {
  return longe(cor[controle], COR_PADRAO[controle], controle === 'matiz' ? 0.01 : 0.001);
}

export function rodaMexida(cor: Partial<Cor>, roda: RodaDeCor): boolean {
  const { r, g, b }: Roda = cor[roda] ?? {};
  return [r, g, b].some((componente) => longe(componente, 0, 0.001));
}

/** A value that is no number counts as moved: the render then meets it, and refuses it by name. */
function longe(valor: unknown, neutro: number, folga: number): boolean {
  if (emBranco(valor)) return false;
  // Number() throws on some records.
  return typeof valor === 'object' || !(Math.abs(Number(valor) - neutro) <= folga);
}
