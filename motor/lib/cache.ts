// Files of the temporary folder that are made once and then reused, by every process that needs them.

import { access } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gravarAtomico } from './gravar.ts';

const emCurso = new Map<string, Promise<string>>();

/**
 * The path of the file `nome`, made by `fazer` when it is missing and never touched again: the name
 * must tell everything that the content depends on. No reader sees it half-written.
 */
export async function arquivoDeCache(nome: string, fazer: () => string | Uint8Array): Promise<string> {
  const arquivo = join(tmpdir(), nome);
  const pronto = await access(arquivo).then(
    () => true,
    () => false,
  );
  if (pronto) return arquivo;
  // Many clips of one project ask for the same file at the same moment.
  let escrita = emCurso.get(arquivo);
  if (!escrita) {
    escrita = gravarAtomico(arquivo, fazer()).finally(() => emCurso.delete(arquivo));
    emCurso.set(arquivo, escrita);
  }
  return escrita;
}
