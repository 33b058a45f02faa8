// Where the rail of buttons stands on the stage: over the picture while it leaves enough of it to see, else
// beside it. Pixels from the stage's top left corner.

import { type Caixa, cantoDoMenu, MARGEM_DO_MENU, type Ponto } from '../kit/medidas.ts';

/** One column, one with its buttons close together, two columns. */
export const FORMAS = ['solta', 'justa', 'dupla'] as const;
export type Forma = (typeof FORMAS)[number];

/** `fora` is whether no part of it covers the picture. */
export type Lugar = Ponto & { forma: Forma; fora: boolean };

/** How much of the picture has to stay free beside and above a rail that lies over it. */
const SOBRA = { largura: 40, altura: 24 };
const SOBRE = { direita: 8, baixo: 12 };
const VAO_FORA = 10;

/** The room beside the picture that a rail asks for. Two columns never lie over it, so it has to give way to them. */
export function reservaDaLateral(forma: Forma, largura: number): number {
  return forma === 'dupla' ? VAO_FORA + largura + MARGEM_DO_MENU : 0;
}

/** `medir` answers how large the rail is in a form; it is asked for no more forms than are needed. */
export function lugarDaLateral(palco: Caixa, quadro: Ponto & Caixa, medir: (forma: Forma) => Caixa): Lugar {
  const forma = FORMAS.find((uma) => medir(uma).altura <= palco.altura - 2 * MARGEM_DO_MENU) ?? 'dupla';
  const { largura, altura } = medir(forma);
  const [direita, baixo] = [quadro.x + quadro.largura, quadro.y + quadro.altura];
  // Two columns would cover half of a tall picture.
  const aoLado =
    forma === 'dupla' || altura > quadro.altura - SOBRA.altura || quadro.largura < largura + SOBRA.largura;
  const canto = aoLado
    ? { x: direita + VAO_FORA, y: baixo - altura }
    : { x: direita - largura - SOBRE.direita, y: baixo - altura - SOBRE.baixo };
  // Like a menu in its window, the rail never leaves the stage.
  const { x, y } = cantoDoMenu(canto, { largura, altura }, palco);
  return { forma, x, y, fora: x >= direita };
}
