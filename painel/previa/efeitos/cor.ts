// The colour that the preview gives a clip: its own record with its ready look folded in.

import { CURVAS_DE_COR, controleMexido, RODAS_DE_COR } from '../../../comum/cor.ts';
import { numero } from '../../../comum/numeros.ts';
import type { Clipe, Cor } from '../../../comum/projeto.ts';
import { ESCALARES, type Escalar, LOOK_NO_PREVIEW, neutro, type ValoresDeCor } from '../../gl/valores.ts';

export type CorDoClipe = ValoresDeCor & Partial<Pick<Cor, 'lut' | 'lutForca'>>;

/** What a look multiplies; to the other values it adds. */
const FATORES: readonly Escalar[] = ['contraste', 'saturacao'];

/** Nearer to its neutral place than this, a value doesn't show. */
const FOLGA = 0.002;

export function corDoClipe(
  c: Partial<Pick<Clipe, 'filtro' | 'vinheta'>> & { cor?: Partial<Cor> | null },
): CorDoClipe {
  const propria: CorDoClipe = { ...c.cor, vinheta: numero(c.vinheta) };
  const look = LOOK_NO_PREVIEW[c.filtro ?? 'nenhum'] ?? {};
  const cor: CorDoClipe = { lut: propria.lut || '', lutForca: numero(propria.lutForca, 1) };
  for (const campo of ESCALARES) {
    const valor = numero(propria[campo], neutro(campo));
    cor[campo] = FATORES.includes(campo) ? valor * (look[campo] ?? 1) : valor + (look[campo] ?? 0);
  }
  for (const roda of RODAS_DE_COR) {
    const soma = (canal: 'r' | 'g' | 'b'): number =>
      numero(propria[roda]?.[canal]) + (look[roda]?.[canal] ?? 0);
    cor[roda] = { r: soma('r'), g: soma('g'), b: soma('b') };
  }
  for (const curva of CURVAS_DE_COR) cor[curva] = propria[curva] || '';
  return cor;
}

/** Whether the picture would change at all; if not, the GPU has nothing to do. */
export function temEfeitoDeCor(cor: CorDoClipe): boolean {
  const longe = (valor: unknown, lugar = 0): boolean => Math.abs(numero(valor, lugar) - lugar) > FOLGA;
  return (
    forcaDaLut(cor) > 0.001 ||
    ESCALARES.some((campo) => longe(cor[campo], neutro(campo))) ||
    RODAS_DE_COR.some((roda) => Object.values(cor[roda] ?? {}).some((canal) => longe(canal))) ||
    CURVAS_DE_COR.some((curva) => Boolean(cor[curva]))
  );
}

/**
 * What the render's brightness adds to the signal. FFmpeg's `eq` cuts it to hundredths and then to whole
 * levels of luma, of which there are only 219 from black to white.
 */
export function brilhoNoSinal(cor: CorDoClipe): number {
  if (!controleMexido(cor, 'brilho')) return 0;
  const centesimos = Math.trunc(100 * Math.fround(numero(cor.brilho)) + 100);
  return (Math.trunc((centesimos * 511) / 200) - 256) / 219;
}

export function forcaDaLut(cor: CorDoClipe): number {
  return cor.lut ? (cor.lutForca ?? 1) : 0;
}
