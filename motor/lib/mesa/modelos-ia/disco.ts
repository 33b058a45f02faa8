// What models take on the disk, and what is left of it. A megabyte is a million bytes here, as in the tables
// of those who publish models.

import { readdir, statfs } from 'node:fs/promises';
import { join } from 'node:path';
import { tamanhoDe } from '../../sistema/existe.ts';
import { pastaDados } from '../../sistema/plataforma.ts';

export const MB = 1_000_000;

export const emMb = (bytes: number): number => Math.round(bytes / MB);

export async function bytesDaPasta(pasta: string): Promise<number> {
  const nomes = await readdir(pasta).catch(() => []);
  const tamanhos = await Promise.all(nomes.map((nome) => tamanhoDe(join(pasta, nome))));
  return tamanhos.reduce((soma, bytes) => soma + bytes, 0);
}

/** On the disk of the person's data, where downloads go; null when the system doesn't tell. */
export async function livreMb(): Promise<number | null> {
  const disco = await statfs(pastaDados()).catch(() => null);
  return disco && emMb(disco.bavail * disco.bsize);
}
