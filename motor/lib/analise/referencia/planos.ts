// The shots of a reference film, and the colour of each.

import { resolve } from 'node:path';
import type { Cenas } from '../../../../comum/api.ts';
import { arredondar } from '../../../../comum/numeros.ts';
import { rodar } from '../../programas/ff.ts';

/** The mean colour of a compressed frame; `luma` runs from 0 to 255. */
export type AmostraDeCor = { hex: string; luma: number; temperatura: 'quente' | 'fria' | 'neutra' };

export type Plano = { inicio: number; fim: number; cor: AmostraDeCor | null };

/** By how many levels red and blue may differ in a neutral picture. */
const NEUTRA = 12;

/**
 * Shots that fill the probed length exactly: the detection knows it only to a hundredth of a second.
 * `cortes` also keeps the changes that came too close together to make a shot.
 */
export function dividirEmPlanos(
  { trechos, cortes }: Pick<Cenas, 'trechos' | 'cortes'>,
  duracao: number,
): { trechos: Omit<Plano, 'cor'>[]; cortes: number[] } {
  const inicios = trechos.length
    ? trechos.map(({ inicio }) => inicio).filter((inicio) => inicio < duracao)
    : [0];
  return {
    trechos: inicios.map((inicio, i) => ({ inicio, fim: inicios[i + 1] ?? duracao })),
    cortes: cortes.filter((corte) => corte > 0 && corte < duracao),
  };
}

/** Null when the file has no readable frame at `t` seconds. */
export async function corDoQuadro(arquivo: string, t: number): Promise<AmostraDeCor | null> {
  const quadro = ['-v', 'error', '-ss', String(arredondar(t, 3)), '-i', resolve(arquivo), '-frames:v', '1'];
  const umPixel = ['-vf', 'scale=1:1:flags=area', '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-'];
  const { status, stdout } = await rodar([...quadro, ...umPixel], { encoding: 'buffer' });
  return status === 0 ? descreverCor(stdout) : null;
}

export function descreverCor(pixel: Buffer): AmostraDeCor | null {
  const [r, g, b] = pixel;
  if (r === undefined || g === undefined || b === undefined) return null;
  const puxada = r > b ? 'quente' : 'fria';
  return {
    hex: `#${pixel.toString('hex', 0, 3)}`,
    luma: arredondar(0.2126 * r + 0.7152 * g + 0.0722 * b, 1),
    temperatura: Math.abs(r - b) > NEUTRA ? puxada : 'neutra',
  };
}
