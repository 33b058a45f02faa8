// Files of the temporary folder that are made once and then reused, by every process that needs them.

import { chmod, lstat, mkdir, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { feitoUmaVez } from './uma-vez.ts';

/**
 * The path of the file `nome`, made by `fazer` when it is missing and never touched again: the name
 * must tell everything that the content depends on.
 */
export async function arquivoDeCache(nome: string, fazer: () => string | Uint8Array): Promise<string> {
  const arquivo = join(await pastaTemporaria('quobrin-tabelas'), nome);
  // Onto the disk at once: a table that a power cut left damaged would spoil the colours for good.
  return feitoUmaVez(arquivo, (provisorio) => writeFile(provisorio, fazer(), { flush: true }));
}

/** A folder for temporary files that no other account of the machine can read or fill. */
export async function pastaTemporaria(nome: string): Promise<string> {
  const pessoa = process.getuid?.();
  // The system's temporary folder may be shared, and the plain name taken by another account.
  for (const tentativa of pessoa === undefined ? [nome] : [nome, `${nome}-${pessoa}`]) {
    const pasta = join(tmpdir(), tentativa);
    await mkdir(pasta, { recursive: true, mode: 0o700 }).catch(() => {});
    const ficha = await lstat(pasta);
    if (!ficha.isDirectory() || (pessoa !== undefined && ficha.uid !== pessoa)) continue;
    if (pessoa !== undefined && ficha.mode & 0o077) await chmod(pasta, 0o700);
    return pasta;
  }
  throw new Error(`a pasta temporária "${join(tmpdir(), nome)}" pertence a outra conta — apague-a`);
}
