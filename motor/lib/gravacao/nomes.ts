// A take's name is made from the clock, and two takes may start in the same instant, also in two processes.

import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { existe } from '../sistema/existe.ts';

/**
 * Gives `base`, or `base` with "-2", "-3" and so on: the first name that no file in `pasta` has with any
 * of these endings. The name is held by an empty file with the ending `emGravacao`, which the caller
 * records into or deletes. The folder is created.
 */
export async function reservarNome(
  pasta: string,
  base: string,
  emGravacao: string,
  ...outras: readonly string[]
): Promise<string> {
  await mkdir(pasta, { recursive: true });
  for (let n = 1; ; n++) {
    const nome = n === 1 ? base : `${base}-${n}`;
    const reserva = join(pasta, nome + emGravacao);
    if (!(await criar(reserva))) continue;
    // Looked for only now: until then another take could still have been renamed to one of these.
    const ocupadas = await Promise.all(outras.map((terminacao) => existe(join(pasta, nome + terminacao))));
    if (!ocupadas.includes(true)) return nome;
    await rm(reserva, { force: true });
  }
}

async function criar(arquivo: string): Promise<boolean> {
  try {
    await writeFile(arquivo, '', { flag: 'wx' });
    return true;
  } catch (erro) {
    if (codigoDoErro(erro) === 'EEXIST') return false;
    throw erro;
  }
}
