// Finds the media files with speech in the person's folders.

import type { Dirent } from 'node:fs';
import { readdir, stat } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { RE_AUDIO, RE_VIDEO } from '../../../../comum/midia.ts';
import { discoResponde } from '../../sistema/plataforma.ts';

export type ArquivoAchado = {
  caminho: string;
  /** Bytes. */
  tamanho: number;
  /** Of the last change, in milliseconds since 1970. */
  quando: number;
};

/** Up to this size it is what an export left behind, no material. */
const PEQUENO = 100_000;

/** Of folders below the one given. */
const NIVEIS = 4;

/** In the order of the folders' listings; `pequenos` are the paths of those that are too small to count. */
export async function varrer(
  pastas: string | readonly string[],
): Promise<{ achados: ArquivoAchado[]; pequenos: string[] }> {
  const listas = await Promise.all(
    [pastas]
      .flat()
      .map(async (pasta) => ((await discoResponde(pasta)) ? varrerPasta(resolve(pasta), NIVEIS) : [])),
  );
  // One of the folders may lie in another.
  const todos = [...new Map(listas.flat().map((arquivo) => [arquivo.caminho, arquivo])).values()];
  return {
    achados: todos.filter(({ tamanho }) => tamanho > PEQUENO),
    pequenos: todos.filter(({ tamanho }) => tamanho <= PEQUENO).map(({ caminho }) => caminho),
  };
}

async function varrerPasta(pasta: string, niveis: number): Promise<ArquivoAchado[]> {
  const entradas = await readdir(pasta, { withFileTypes: true }).catch(() => []);
  const visiveis = entradas.filter(({ name }) => !name.startsWith('.'));
  return (await Promise.all(visiveis.map((entrada) => verEntrada(pasta, entrada, niveis)))).flat();
}

async function verEntrada(pasta: string, entrada: Dirent, niveis: number): Promise<ArquivoAchado[]> {
  const caminho = join(pasta, entrada.name);
  // A link to a folder is none here: it may lead in a circle.
  if (entrada.isDirectory()) return niveis > 0 ? varrerPasta(caminho, niveis - 1) : [];
  if (!RE_VIDEO.test(caminho) && !RE_AUDIO.test(caminho)) return [];
  const dados = await stat(caminho).catch(() => null);
  return dados?.isFile() ? [{ caminho, tamanho: dados.size, quando: dados.mtimeMs }] : [];
}
