import { mkdir, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { existe } from './existe.ts';

/**
 * Makes a folder that a person or an agent has named, with those missing above it. Node's `recursive` would try for
 * ever where the system refuses a new folder as missing, as Linux does below /proc.
 */
export async function criarPasta(pasta: string): Promise<void> {
  const acima = dirname(pasta);
  if (acima !== pasta && !(await existe(acima))) await criarPasta(acima);
  await mkdir(pasta).catch(async (erro: unknown) => {
    const dados = await stat(pasta).catch(() => null);
    if (!dados?.isDirectory()) throw erro;
  });
}
