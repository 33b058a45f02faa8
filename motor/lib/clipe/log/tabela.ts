// The conversion of a whole camera profile, baked into the text of a `.cube` file.

import { CURVAS, EXIBICOES, GAMUTS, type Matriz, type Rgb, sinal709 } from './luz.ts';

// "0.123456" and the character that follows it.
const LARGURA = 9;

export type Conversao = {
  curva: keyof typeof CURVAS;
  gamut: keyof typeof GAMUTS;
  exibicao?: keyof typeof EXIBICOES;
};

/** `ganho` multiplies the light; `grade` is the number of points along each side. */
export function escreverTabela(
  titulo: string,
  conversao: Conversao,
  { grade, ganho }: { grade: number; ganho: number },
): Uint8Array {
  const cabeca = `TITLE "${titulo}"\nLUT_3D_SIZE ${grade}\nDOMAIN_MIN 0.0 0.0 0.0\nDOMAIN_MAX 1.0 1.0 1.0\n\n`;
  const dados = Buffer.alloc(grade ** 3 * 3 * LARGURA);
  const luzes = Array.from({ length: grade }, (_, i) => CURVAS[conversao.curva](i / (grade - 1)));
  let lugar = 0;
  // Red innermost: FFmpeg takes any other order without complaint, and swaps the colours.
  for (const b of luzes) {
    for (const g of luzes) {
      for (const r of luzes) {
        for (const canal of paraRec709(r, g, b, conversao)) {
          escreverNumero(dados, lugar, sinal709(canal * ganho));
          lugar += LARGURA;
        }
        dados[lugar - 1] = 0x0a;
      }
    }
  }
  return Buffer.concat([Buffer.from(cabeca), dados]);
}

function paraRec709(r: number, g: number, b: number, { gamut, exibicao }: Conversao): Rgb {
  const matriz: Matriz = GAMUTS[gamut];
  const luz: Rgb = [misturar(matriz[0], r, g, b), misturar(matriz[1], r, g, b), misturar(matriz[2], r, g, b)];
  return exibicao ? EXIBICOES[exibicao](luz) : luz;
}

function misturar(pesos: Rgb, r: number, g: number, b: number): number {
  return Math.max(0, pesos[0] * r + pesos[1] * g + pesos[2] * b);
}

/**
 * Six decimals and a blank. A table has a hundred thousand numbers: as digits of a buffer they take
 * a tenth of the time that texts would, and the engine's loop waits for them.
 */
function escreverNumero(dados: Buffer, lugar: number, valor: number): void {
  let resto = Math.round(valor * 1e6);
  for (let i = 7; i >= 0; i--) {
    if (i === 1) continue;
    dados[lugar + i] = 0x30 + (resto % 10);
    resto = Math.trunc(resto / 10);
  }
  dados[lugar + 1] = 0x2e;
  dados[lugar + 8] = 0x20;
}
