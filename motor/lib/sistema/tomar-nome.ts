// Gives a finished file its name only when nobody has that name. Asking first would leave a moment in which
// another program, or another computer that shares the folder, can take it.

import { link, open, rm } from 'node:fs/promises';
import { codigoDoErro } from '../../../comum/erros.ts';
import { tamanhoDe } from './existe.ts';
import { renomear } from './renomear.ts';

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
  // What is no longer empty is another program's.
  const ehNosso = async (): Promise<boolean> => (await tamanhoDe(nome)) === 0;
  try {
    return await renomear(pronto, nome, ehNosso);
  } catch (erro) {
    if (await ehNosso()) await rm(nome, { force: true, maxRetries: 5 }).catch(() => {});
    throw erro;
  }
}
