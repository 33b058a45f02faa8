// Lets one upscale run at a time on this machine: two of them wait for each other at the graphics card
// forever, without an error and without using the processor.

import { readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as dormir } from 'node:timers/promises';
import { codigoDoErro } from '../../../../comum/erros.ts';
import { esteProcesso, vive } from '../../sistema/dono.ts';
import { noPrazo } from '../../sistema/prazo.ts';

export type Espera = {
  /** Told once, when there is another upscale to wait for. */
  aviso?: ((linha: string) => void) | undefined;
  signal?: AbortSignal | undefined;
  /** Milliseconds. */
  limite?: number;
};

/** Does the work while this process holds the lock, whose file names it. */
export async function naVez<T>(trabalho: () => Promise<T>, espera: Espera = {}): Promise<T> {
  const arquivo = join(tmpdir(), 'quobrin-neural.lock');
  await tomar(arquivo, espera);
  try {
    return await trabalho();
  } finally {
    await soltar(arquivo);
  }
}

async function tomar(arquivo: string, { aviso, signal, limite = 30 * 60_000 }: Espera): Promise<void> {
  const { pid, inicio } = await esteProcesso();
  let avisado = false;
  await noPrazo(limite, async (prazo) => {
    while (!(await criar(arquivo, `${pid}|${inicio}`))) {
      const dono = await lerDono(arquivo);
      if (!dono.vivo && (await tirarRestos(arquivo))) continue;
      if (prazo.aborted)
        throw new Error(
          `outro upscale neural está rodando há mais de 30 minutos (processo ${dono.pid}). Se ele travou, encerre-o e tente de novo.`,
        );
      if (!avisado) aviso?.('  ⏳ esperando o outro upscale neural terminar…');
      avisado = true;
      await dormir(500, undefined, signal && { signal });
    }
  });
}

/** False when there is such a file already. */
async function criar(arquivo: string, conteudo: string): Promise<boolean> {
  try {
    await writeFile(arquivo, conteudo, { flag: 'wx' });
    return true;
  } catch (erro) {
    if (codigoDoErro(erro) === 'EEXIST') return false;
    throw erro;
  }
}

async function lerDono(arquivo: string): Promise<{ pid: number; vivo: boolean }> {
  const texto = await readFile(arquivo, 'utf8').catch(() => '');
  const [pid = 0, inicio = null] = texto.split('|').map(Number);
  // The owner's name is written a moment after the file was created.
  return { pid, vivo: texto ? await vive({ pid, inicio }) : (await idade(arquivo)) < 5000 };
}

/**
 * Removes what an interrupted run left; false when that must wait. Several may have found the same
 * remains, and the slower ones would remove the lock of the first: each looks again when its turn comes.
 */
async function tirarRestos(arquivo: string): Promise<boolean> {
  const vez = `${arquivo}.vez`;
  if (!(await criar(vez, ''))) {
    // Turns take milliseconds: this one was interrupted too.
    if ((await idade(vez)) > 10_000) await rm(vez, { force: true }).catch(() => {});
    return false;
  }
  try {
    if (!(await lerDono(arquivo)).vivo) await rm(arquivo, { force: true });
    return true;
  } catch {
    // Another account's file, for instance. Whoever waits gives up in the end.
    return false;
  } finally {
    await rm(vez, { force: true });
  }
}

/** Milliseconds since the file was written; endless for one that is gone. */
async function idade(arquivo: string): Promise<number> {
  const ficha = await stat(arquivo).catch(() => null);
  return ficha ? Date.now() - ficha.mtimeMs : Number.POSITIVE_INFINITY;
}

async function soltar(arquivo: string): Promise<void> {
  const texto = await readFile(arquivo, 'utf8').catch(() => '');
  // What can't be removed is taken for remains as soon as this process has ended.
  if (texto.startsWith(`${process.pid}|`)) await rm(arquivo, { force: true }).catch(() => {});
}
