// Gives what is ready its name. On Windows virus scanners, thumbnailers and cloud folders open each new file
// for a moment, and until they let go no rename succeeds.

import { access, constants, rename, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import { codigoDoErro } from '../../../comum/erros.ts';

/** What Windows answers while another program has one of the two open, and a network disk on any system. */
const OCUPADO = new Set<unknown>(['EPERM', 'EACCES', 'EBUSY']);

/** Milliseconds. A write that holds a file's lock must be done before its ten seconds are over. */
const PACIENCIA = 9000;
const MAIOR_PAUSA = 1000;

/**
 * Replaces a file that has the name. `conferir` runs right before each try: when it throws or gives false, all stays
 * as it is. True once the name is given.
 */
export async function renomear(
  de: string,
  para: string,
  conferir?: () => Promise<unknown>,
): Promise<boolean> {
  const prazo = performance.now() + PACIENCIA;
  for (let pausa = 50; ; pausa = Math.min(2 * pausa, MAIOR_PAUSA)) {
    try {
      if ((await conferir?.()) === false) return false;
      await rename(de, para);
      return true;
    } catch (erro) {
      if (!OCUPADO.has(codigoDoErro(erro)) || performance.now() + pausa > prazo || (await emVao(de, para)))
        throw erro;
    }
    await dormir(pausa);
  }
}

/**
 * The same errors also stand for what doesn't pass: a folder or a write-protected file in the way, or a folder in which
 * we may not write.
 */
async function emVao(de: string, para: string): Promise<boolean> {
  const noLugar = await stat(para).catch(() => null);
  if (noLugar && (noLugar.isDirectory() || !(noLugar.mode & 0o200))) return true;
  const permissoes = [de, para].map((caminho) => access(dirname(caminho), constants.W_OK));
  return Promise.all(permissoes).then(
    () => false,
    () => true,
  );
}
