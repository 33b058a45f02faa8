// Where the recordings beside a cut are quiet, by the same measure as in the editor.

import { passaPelaPausa } from '../../comum/cortes.ts';
import { SEM_SOM, type Silencio, type SilencioPorArquivo, silencioDe } from '../../comum/silencio.ts';
import { doCache } from '../../motor/lib/fala/transcricao.ts';
import type { Clipe, Projeto, Trilha } from '../../motor/lib/filme/projeto.ts';
import { clipeSeguinte } from './deslocar.ts';
import { medir } from './medidas.ts';
import { ondaDe } from './ondas.ts';
import { medirAoLado } from './sons-ao-lado.ts';

/** Null where no pause was cut out before the next clip, or where it can't be told. Nobody listens to the files for it. */
export async function silencioNaEmenda(
  projeto: Projeto,
  trilha: Trilha,
  clipe: Clipe,
): Promise<SilencioPorArquivo | null> {
  const seguinte = clipeSeguinte(trilha, clipe);
  if (!seguinte || !passaPelaPausa(projeto, { a: clipe, b: seguinte })) return null;
  try {
    const silencios = new Map<string, Silencio | null>();
    for (const { caminho } of [clipe, seguinte])
      if (!silencios.has(caminho)) silencios.set(caminho, await silencioDoArquivo(caminho));
    const comSom = await medirAoLado(projeto, [{ trilha, clipe: seguinte }]);
    return (caminho) => {
      const silencio = silencios.get(caminho);
      return silencio && { ...silencio, comSom };
    };
  } catch {
    // A file may be gone since it was measured: the transition then goes by the clips alone.
    return null;
  }
}

async function silencioDoArquivo(caminho: string): Promise<Silencio | null> {
  if (!(await medir(caminho)).temAudio) return SEM_SOM;
  const colunas = await ondaDe(caminho);
  return colunas && silencioDe(colunas, (await doCache(caminho))?.palavras);
}
