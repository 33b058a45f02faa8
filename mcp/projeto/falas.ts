// What was heard by now in the files of a project. Nobody waits for whisper for it.

import type { PalavraFalada } from '../../comum/api.ts';
import type { Falas } from '../../comum/falas.ts';
import { doCache } from '../../motor/lib/fala/transcricao.ts';

export async function falasConhecidas(arquivos: readonly string[]): Promise<Falas> {
  const falas = new Map<string, readonly PalavraFalada[] | null>();
  for (const arquivo of new Set(arquivos)) falas.set(arquivo, (await doCache(arquivo))?.palavras ?? null);
  return falas;
}
