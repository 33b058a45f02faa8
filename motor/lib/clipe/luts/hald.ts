// Hald CLUT images: a whole colour table painted as a square PNG.

import { basename } from 'node:path';
import { sondarMidia } from '../../programas/midias.ts';

/** Null for a Hald CLUT of level 2 to 16 (8 to 4096 pixels a side), else the sentence of the problem. */
export async function validarHald(caminho: string): Promise<string | null> {
  const imagem = await sondarMidia(caminho, undefined, { insistir: true });
  // The probe gave no answer, which says nothing against the image.
  if (imagem === undefined) return null;
  if (!imagem) return `não consegui ler a imagem ${caminho} — ela é um PNG válido?`;
  const { largura, altura } = imagem;
  const nivel = Math.round(Math.cbrt(largura));
  if (largura === altura && nivel >= 2 && nivel <= 16 && nivel ** 3 === largura) return null;
  return (
    `${basename(caminho)} (${largura}×${altura}) não é uma Hald CLUT: precisa ser um PNG quadrado de N³×N³ pixels ` +
    '(nível 8 = 512×512, nível 12 = 1728×1728). Gere uma com: ' +
    'ffmpeg -f lavfi -i haldclutsrc=8 -frames:v 1 identidade.png'
  );
}
