// The waveforms of a project's files, and what they tell together with the words that were heard before. Nobody listens to a file
// for it.

import { readFile } from 'node:fs/promises';
import { type Colunas, lerColunas } from '../../comum/onda.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { type Escutado, type OQueSoa, vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { doCache } from '../../motor/lib/fala/transcricao.ts';
import { envelopeEmCache } from '../../motor/lib/mesa/envelope-de-som.ts';

export async function ondaDe(caminho: string): Promise<Colunas | null> {
  return lerColunas(new Uint8Array(await readFile(await envelopeEmCache(caminho))).buffer);
}

/** Tells of each of these clips, by its file, whether it is a voice, a song or noise. One whose file is gone isn't known. */
export async function vozesECancoes(clipes: readonly Clipe[]): Promise<(clipe: Clipe) => OQueSoa> {
  const sabidos = new Map<string, Escutado>();
  for (const clipe of clipes) {
    const { caminho } = clipe;
    if (sabidos.has(caminho) || vozOuCancao(clipe)) continue;
    const palavras = (await doCache(caminho))?.palavras;
    sabidos.set(caminho, { palavras, onda: await ondaDe(caminho).catch(() => null) });
  }
  return (clipe) => vozOuCancao(clipe, sabidos.get(clipe.caminho));
}
