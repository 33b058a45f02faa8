// Lets one process at a time work on a file. The lock is a hidden folder beside the file, so every spelling
// of the path leads to the same one, and it exists only while somebody is at work.
//
// Whoever wants the lock creates a ticket in that folder, and holds it when no other ticket is there. A
// ticket's name tells its owner, so none is ever half written, and no name is used twice, so removing an
// abandoned ticket can't remove a newer one.

import { randomBytes } from 'node:crypto';
import { mkdir, readdir, rmdir, unlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import { codigoDoErro } from '../../../comum/erros.ts';
import { criarPasta } from './criar-pasta.ts';
import { vive } from './dono.ts';
import { noPrazo } from './prazo.ts';

/** The owner's process number, the time of its creation, and a random part. */
const FICHA = /^(\d+)-(\d+)-[0-9a-f]+$/;

/**
 * Milliseconds after which a ticket counts as abandoned although a process has its number: the owner hangs,
 * or the system gave the number to another program.
 */
const VALIDADE = 10_000;
const MAIOR_ESPERA = 30_000;

/**
 * The errors of a folder or ticket that another process is just removing; Windows gives the last two. One
 * that keeps coming has another cause.
 */
const PASSAGEIROS = new Set<unknown>(['ENOENT', 'EPERM', 'EBUSY']);
const MAIS_TROPECOS = 200;

/**
 * Does short work while holding the lock of `arquivo`. The work gets its ticket, an empty file with `modo`.
 * Filling that and renaming it to `arquivo` is a write that fails if the lock was taken over meanwhile.
 */
export async function comTrava<R>(
  arquivo: string,
  trabalho: (ficha: string) => Promise<R>,
  modo = 0o666,
): Promise<R> {
  const pasta = join(dirname(arquivo), `.${basename(arquivo)}.trava`);
  await criarPasta(dirname(arquivo));
  let tropecos = 0;
  const tropecar = (erro: unknown): false => {
    if (!PASSAGEIROS.has(codigoDoErro(erro)) || ++tropecos > MAIS_TROPECOS) throw erro;
    return false;
  };
  return noPrazo(MAIOR_ESPERA, async (signal) => {
    do {
      const ficha = join(pasta, `${process.pid}-${Date.now()}-${randomBytes(6).toString('hex')}`);
      try {
        if (await tomar(ficha, modo).catch(tropecar)) return await trabalho(ficha);
      } finally {
        // A ticket that can't be removed expires, and the folder stays for as long as others use it.
        await unlink(ficha).catch(() => {});
        await rmdir(pasta).catch(() => {});
      }
      // Two that came at the same moment have both stepped back, and must not return together.
      await dormir(2 + Math.random() * 20);
    } while (!signal.aborted);
    throw new Error(`outro programa não para de gravar "${arquivo}" — tente de novo. Nada foi alterado.`);
  });
}

async function tomar(ficha: string, mode: number): Promise<boolean> {
  const pasta = dirname(ficha);
  await mkdir(pasta).catch((erro: unknown) => {
    if (codigoDoErro(erro) !== 'EEXIST') throw erro;
  });
  await writeFile(ficha, '', { flag: 'wx', mode });
  const outras = (await readdir(pasta)).filter((nome) => nome !== basename(ficha) && FICHA.test(nome));
  for (const nome of outras) {
    if (!(await abandonada(nome))) return false;
    await unlink(join(pasta, nome));
  }
  return true;
}

async function abandonada(nome: string): Promise<boolean> {
  const [pid = 0, criada = 0] = nome.split('-').map(Number);
  return Math.abs(Date.now() - criada) > VALIDADE || !(await vive({ pid, inicio: null }));
}
