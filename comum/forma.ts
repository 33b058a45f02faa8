// The shape of a clip's picture: that of its file, stretched and turned.

import type { Tamanho } from './formatos.ts';
import { LIMITES } from './limites.ts';
import { limitar, numero } from './numeros.ts';
import type { Clipe } from './projeto/tipos.ts';

/** The sides of a clip's picture once it is stretched and turned; 0 where its file's are not known. */
export function ladosDaImagem(
  clipe: Pick<Clipe, 'esticarX' | 'esticarY' | 'girar'>,
  { largura, altura }: { largura: number; altura: number },
): Tamanho {
  const { x, y } = esticamento(clipe) ?? { x: 1, y: 1 };
  return deitado(clipe) ? [altura * y, largura * x] : [largura * x, altura * y];
}

/** The factors of width and height; null for a clip that keeps its shape. */
export function esticamento(clipe: Pick<Clipe, 'esticarX' | 'esticarY'>): { x: number; y: number } | null {
  const fator = (campo: 'esticarX' | 'esticarY'): number =>
    limitar(numero(clipe[campo], 1) || 1, LIMITES.clipe[campo].menor, LIMITES.clipe[campo].maior);
  const [x, y] = [fator('esticarX'), fator('esticarY')];
  return Math.abs(x - 1) > 0.001 || Math.abs(y - 1) > 0.001 ? { x, y } : null;
}

/** Whether a quarter turn swaps the picture's width and height. */
export function deitado({ girar }: Pick<Clipe, 'girar'>): boolean {
  return Number(girar) % 180 === 90;
}
