// Files that can be made again, such as thumbnails and waveforms: each made once, however many ask.

import { rename, rm } from 'node:fs/promises';
import { existe } from './imagens.ts';

const emCurso = new Map<string, Promise<string>>();

/**
 * The path `arquivo` again, once there is a file. When it is missing, `fazer` writes it to the path that
 * it is given: `arquivo` itself is whole or absent. Fails like `fazer`, or when that wrote nothing.
 */
export async function feitoUmaVez(
  arquivo: string,
  fazer: (provisorio: string) => Promise<unknown>,
): Promise<string> {
  if (await existe(arquivo)) return arquivo;
  let trabalho = emCurso.get(arquivo);
  if (!trabalho) {
    trabalho = produzir(arquivo, fazer).finally(() => emCurso.delete(arquivo));
    emCurso.set(arquivo, trabalho);
  }
  return trabalho;
}

async function produzir(arquivo: string, fazer: (provisorio: string) => Promise<unknown>): Promise<string> {
  // Another engine may be at it too. The extension stays: programs tell the format by it.
  const provisorio = arquivo.replace(/(\.\w+)$/, `.${process.pid}.parcial$1`);
  try {
    await fazer(provisorio);
    await rename(provisorio, arquivo);
    return arquivo;
  } finally {
    await rm(provisorio, { force: true });
  }
}
