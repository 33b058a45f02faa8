// The waveforms of a project's files, and what they tell together with the words that were heard before. Nobody listens to a file
// for it.

import { readFile } from 'node:fs/promises';
import { type Colunas, lerColunas } from '../../comum/onda.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { doCache } from '../../motor/lib/fala/transcricao.ts';
import { envelopeEmCache } from '../../motor/lib/mesa/envelope-de-som.ts';

export async function ondaDe(caminho: string): Promise<Colunas | null> {
  return lerColunas(new Uint8Array(await readFile(await envelopeEmCache(caminho))).buffer);
}

/** Tells of each of these clips, by its file, whether it is a voice or a song. One whose file is gone isn't known. */
export async function vozesECancoes(
  clipes: readonly Clipe[],
): Promise<(clipe: Clipe) => ReturnType<typeof vozOuCancao>> {
  const sabidos = new Map<string, Parameters<typeof vozOuCancao>[1]>();
  for (const clipe of clipes) {
    const { caminho } = clipe;
    if (sabidos.has(caminho) || vozOuCancao(clipe)) continue;
    const palavras = (await doCache(caminho))?.palavras;
    const onda = palavras?.length === 0 ? null : await ondaDe(caminho).catch(() => null);
    sabidos.set(caminho, { palavras, onda });
  }
  return (clipe) => vozOuCancao(clipe, sabidos.get(clipe.caminho));
}
