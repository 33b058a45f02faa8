// All fonts of this computer, for letters and signs that none of the preferred ones has.

import { readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { emConjunto } from '../../sistema/conjunto.ts';
import { SUPORTADAS } from './catalogo.ts';
import { examinarFonte } from './leitor.ts';

/** The first ones are where the system keeps its own. */
const PASTAS: Readonly<Partial<Record<NodeJS.Platform, readonly string[]>>> = {
  darwin: ['/System/Library/Fonts', '/Library/Fonts', join(homedir(), 'Library', 'Fonts')],
  win32: ['C:/Windows/Fonts', join(homedir(), 'AppData', 'Local', 'Microsoft', 'Windows', 'Fonts')],
  linux: ['/usr/share/fonts', '/usr/local/share/fonts', join(homedir(), '.local', 'share', 'fonts')],
};

/** They draw a box, or nothing, for every letter there is. */
const SEM_DESENHOS = /lastresort|blank|emoji/i;
const NEGRITO = /bold|black|heavy|bd?\.(?:ttf|otf|ttc)$/i;
const INCLINADA = /ital|obli/i;

/** A font file that holds the letter, in bold where there is one. */
export const procurarInstalada = emConjunto<string, string | null>({
  tamanho: () => 0,
  maximo: 1000,
  // Hundreds of files: one reading answers for all letters that are asked for together.
  async executar(letras) {
    const achadas = new Map<string, string>();
    for (const arquivo of await listarInstaladas()) {
      if (achadas.size === new Set(letras).size) break;
      const fonte = await examinarFonte(arquivo);
      if (!fonte?.desenha) continue;
      for (const letra of letras) if (!achadas.has(letra) && fonte.tem(letra)) achadas.set(letra, arquivo);
    }
    return letras.map((letra) => achadas.get(letra) ?? null);
  },
});

async function listarInstaladas(): Promise<string[]> {
  const nomes = await Promise.all(
    (PASTAS[process.platform] ?? []).map(async (pasta) => {
      const dentro = await readdir(pasta, { recursive: true }).catch(() => []);
      return dentro.map((nome) => join(pasta, nome));
    }),
  );
  const feia = (arquivo: string): number =>
    Number(!NEGRITO.test(arquivo)) + 2 * Number(INCLINADA.test(arquivo));
  return nomes
    .flat()
    .filter((arquivo) => SUPORTADAS.test(arquivo) && !SEM_DESENHOS.test(arquivo))
    .sort((a, b) => feia(a) - feia(b));
}
