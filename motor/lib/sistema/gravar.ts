// The one way to write the person's files: whole or not at all. A power cut, a full disk or a killed
// process leaves the previous version, never a cut-off JSON that reads as "no settings yet".

import { type FileHandle, open, realpath, rm } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { criarFila, type Fila } from '../../../comum/fila.ts';
import { criarPasta } from './criar-pasta.ts';
import { existe } from './existe.ts';
import { renomear } from './renomear.ts';
import { comTrava } from './trava.ts';

export type OpcoesDeGravacao = {
  /** Of the new file, less the process's mask; the previous file's mode is not carried over. */
  mode?: number;
};

export type OpcoesDeRegravacao = OpcoesDeGravacao & {
  /** Runs at the last moment before the file is replaced, and throws to leave it as it is. */
  conferir?: () => Promise<void>;
};

type Conteudo = string | Uint8Array;

/** A file has a queue for as long as a write to it is pending. */
const filas = new Map<string, { naFila: Fila; pendentes: number }>();

/** Gives the path back. Two writes to one file keep the order of their calls. */
export async function gravarAtomico(
  arquivo: string,
  conteudo: Conteudo,
  { mode }: OpcoesDeGravacao = {},
): Promise<string> {
  await naFilaDe(arquivo, async () => {
    await criarPasta(dirname(arquivo));
    const { caminho, aberto } = await abrirTemporario(arquivo, mode);
    try {
      await preencher(aberto, conteudo);
      await substituir(caminho, arquivo);
    } catch (erro) {
      await rm(caminho, { force: true }).catch(() => {});
      throw erro;
    }
  });
  return arquivo;
}

/**
 * The same for a file that several processes write, all of them through here. None of them replaces it
 * between the call of `produzir` and the end of this write, so the content may build on what the file holds.
 * A link stays, and the file that it leads to is written: others have that one open.
 */
export function gravarComTrava(
  caminho: string,
  produzir: () => Conteudo | Promise<Conteudo>,
  { mode, conferir }: OpcoesDeRegravacao = {},
): Promise<void> {
  const gravar = async (ficha: string, arquivo: string): Promise<void> => {
    const conteudo = await produzir();
    try {
      // The ticket is the temporary file, and "r+" doesn't create it again once another process removed it.
      await preencher(await open(ficha, 'r+'), conteudo);
      await substituir(ficha, arquivo, conferir);
    } catch (erro) {
      if (codigoDoErro(erro) !== 'ENOENT' || (await existe(ficha))) throw erro;
      throw new Error(
        `gravar "${arquivo}" demorou demais e outro programa passou à frente — tente de novo. Nada foi alterado.`,
      );
    }
  };
  return naFilaDe(caminho, async () => {
    const arquivo = await realpath(caminho).catch(() => caminho);
    await comTrava(arquivo, (ficha) => gravar(ficha, arquivo), mode);
  });
}

async function naFilaDe(arquivo: string, trabalho: () => Promise<void>): Promise<void> {
  const chave = resolve(arquivo);
  const fila = filas.get(chave) ?? { naFila: criarFila(), pendentes: 0 };
  filas.set(chave, fila);
  fila.pendentes++;
  try {
    await fila.naFila(trabalho);
  } finally {
    if (--fila.pendentes === 0) filas.delete(chave);
  }
}

/** Beside the target, so that the rename stays on one disk. */
async function abrirTemporario(
  arquivo: string,
  modo: number | undefined,
): Promise<{ caminho: string; aberto: FileHandle }> {
  for (let ms = Date.now(); ; ms++) {
    const caminho = `${arquivo}.${process.pid}.${ms}.tmp`;
    try {
      return { caminho, aberto: await open(caminho, 'wx', modo) };
    } catch (erro) {
      // Another thread of this process is writing the same file in the same millisecond.
      if (codigoDoErro(erro) !== 'EEXIST') throw erro;
    }
  }
}

async function preencher(aberto: FileHandle, conteudo: Conteudo): Promise<void> {
  try {
    await aberto.writeFile(conteudo);
    // Otherwise the rename may reach the disk before the content, and a power cut leaves an empty file.
    await aberto.sync();
  } finally {
    await aberto.close();
  }
}

async function substituir(pronto: string, arquivo: string, conferir?: () => Promise<void>): Promise<void> {
  await renomear(pronto, arquivo, conferir);
  await firmarPasta(dirname(arquivo));
}

/** Makes the rename itself last. Windows and some network disks can't do it; there the system decides when. */
async function firmarPasta(pasta: string): Promise<void> {
  const aberta = await open(pasta, 'r').catch(() => null);
  await aberta?.sync().catch(() => {});
  await aberta?.close().catch(() => {});
}
