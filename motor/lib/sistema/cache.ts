// Files of the temporary folder that are made once and then reused, by every process that needs them.

import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { feitoUmaVez } from './uma-vez.ts';

/**
 * The path of the file `nome`, made by `fazer` when it is missing and never touched again: the name
 * must tell everything that the content depends on.
 */
export function arquivoDeCache(nome: string, fazer: () => string | Uint8Array): Promise<string> {
  // Onto the disk at once: a table that a power cut left damaged would spoil the colours for good.
  return feitoUmaVez(join(tmpdir(), nome), (provisorio) => writeFile(provisorio, fazer(), { flush: true }));
}
