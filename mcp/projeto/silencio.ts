// Where the recording under a cut is quiet, by the same measure as in the editor.

import { readFile } from 'node:fs/promises';
import { daMesmaGravacao } from '../../comum/cortes.ts';
import { lerColunas } from '../../comum/onda.ts';
import { SEM_SOM, type Silencio, silencioDe } from '../../comum/silencio.ts';
import { doCache } from '../../motor/lib/fala/transcricao.ts';
import type { Clipe, Projeto, Trilha } from '../../motor/lib/filme/projeto.ts';
import { envelopeEmCache } from '../../motor/lib/mesa/envelope-de-som.ts';
import { clipeSeguinte } from './deslocar.ts';
import { medir } from './medidas.ts';
import { medirAoLado } from './sons-ao-lado.ts';

/** Null where the next clip plays another recording, or where it can't be told. Nobody listens to the file for it. */
export async function silencioNaEmenda(
  projeto: Projeto,
  trilha: Trilha,
  clipe: Clipe,
): Promise<Silencio | null> {
  const seguinte = clipeSeguinte(trilha, clipe);
  if (!seguinte || !daMesmaGravacao({ a: clipe, b: seguinte })) return null;
  const { caminho } = clipe;
  try {
    if (!(await medir(caminho)).temAudio) return SEM_SOM;
    const bytes = new Uint8Array(await readFile(await envelopeEmCache(caminho)));
    const colunas = lerColunas(bytes.buffer);
    if (!colunas) return null;
    const comSom = await medirAoLado(projeto, [{ trilha, clipe: seguinte }]);
    return { ...silencioDe(colunas, (await doCache(caminho))?.palavras), comSom };
  } catch {
    // The file may be gone since it was measured: the transition then goes by the clips alone.
    return null;
  }
}
