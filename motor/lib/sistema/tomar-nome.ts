// Gives a finished file its name only when nobody has that name. Asking first would leave a moment in which
// another program, or another computer that shares the folder, can take it.

import { link, open, rename, rm } from 'node:fs/promises';
import { setTimeout as esperar } from 'node:timers/promises';
import { codigoDoErro } from '../../../comum/erros.ts';

/** False when the name is taken. The name that the file has had may stay as a second one. */
export async function tomarNome(pronto: string, nome: string): Promise<boolean> {
  try {
    await link(pronto, nome);
    return true;
  } catch (erro) {
    if (codigoDoErro(erro) === 'EEXIST') return false;
  }
  return tomarSemLigacao(pronto, nome);
}

/** For disks that know no second name for a file, as most memory cards and sticks. */
async function tomarSemLigacao(pronto: string, nome: string): Promise<boolean> {
  try {
    await (await open(nome, 'wx')).close();
  } catch (erro) {
    if (codigoDoErro(erro) === 'EEXIST') return false;
    throw erro;
  }
  for (let tentativa = 1; ; tentativa++) {
    try {
      await rename(pronto, nome);
      return true;
    } catch (erro) {
      // On Windows a virus scanner lets go of a new file after a moment.
      if (tentativa < 5 && codigoDoErro(erro) !== 'ENOENT') await esperar(200 * tentativa);
      else {
        await rm(nome, { force: true });
        throw erro;
      }
    }
  }
}
