// Tells the pictures that let something through from those that only have an alpha plane, which get a ground of their own.

import { RE_IMAGEM } from '../../lib/programas/codecs.ts';
import { temTransparencia } from '../../lib/programas/transparencia.ts';
import { aosPoucos } from '../../lib/sistema/aos-poucos.ts';
import type { Fonte } from './fontes.ts';

/** What often has an alpha plane for nothing: every GIF, and what a browser records. Other films have one for its holes. */
const FILME_DUVIDOSO = /\.(?:gif|webm)$/i;

/** Has a picture without holes read as if it had no alpha plane. */
export async function acharFuros(fontes: readonly Fonte[]): Promise<void> {
  const duvidosas = new Map<string, Fonte[]>();
  for (const fonte of fontes) {
    const { caminho } = fonte.clipe;
    if (!fonte.info.furos || fonte.trilha.tipo !== 'video') continue;
    if (!RE_IMAGEM.test(caminho) && !FILME_DUVIDOSO.test(caminho)) continue;
    duvidosas.set(caminho, [...(duvidosas.get(caminho) ?? []), fonte]);
  }
  await aosPoucos([...duvidosas], 4, async ([caminho, doArquivo]) => {
    if (await temTransparencia(caminho, doArquivo[0]!.info)) return;
    for (const fonte of doArquivo) {
      const { furos: _, ...opaca } = fonte.info;
      fonte.info = opaca;
    }
  });
}
