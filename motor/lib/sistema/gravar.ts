// The one way to write the person's files: whole or not at all. A power cut, a full disk or a killed
// process leaves the previous version, never a cut-off JSON that reads as "no settings yet".

import { type FileHandle, mkdir, open, rename, rm } from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { criarFila, type Fila } from '../../../comum/fila.ts';

export type OpcoesDeGravacao = {
  /** Of the new file, less the process's mask; the previous file's mode is not carried over. */
  mode?: number;
};

/** A file has a queue for as long as a write to it is pending. */
const filas = new Map<string, { naFila: Fila; pendentes: number }>();

/** Gives the path back. Two writes to one file keep the order of their calls. */
export async function gravarAtomico(
  arquivo: string,
  conteudo: string | Uint8Array,
  opcoes: OpcoesDeGravacao = {},
): Promise<string> {
  const chave = resolve(arquivo);
  const fila = filas.get(chave) ?? { naFila: criarFila(), pendentes: 0 };
  filas.set(chave, fila);
  fila.pendentes++;
  try {
    await fila.naFila(() => gravar(arquivo, conteudo, opcoes));
  } finally {
    if (--fila.pendentes === 0) filas.delete(chave);
  }
  return arquivo;
}

async function gravar(arquivo: string, conteudo: string | Uint8Array, opcoes: OpcoesDeGravacao) {
  await mkdir(dirname(arquivo), { recursive: true });
  const { caminho, aberto } = await abrirTemporario(arquivo, opcoes.mode);
  try {
    try {
      await aberto.writeFile(conteudo);
      // Otherwise the rename may reach the disk before the content, and a power cut leaves an empty file.
      await aberto.sync();
    } finally {
      await aberto.close();
    }
    await rename(caminho, arquivo);
  } catch (erro) {
    await rm(caminho, { force: true }).catch(() => {});
    throw erro;
  }
  await firmarPasta(dirname(arquivo));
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

/** Makes the rename itself last. Windows and some network disks can't do it; there the system decides when. */
async function firmarPasta(pasta: string): Promise<void> {
  const aberta = await open(pasta, 'r').catch(() => null);
  await aberta?.sync().catch(() => {});
  await aberta?.close().catch(() => {});
}
