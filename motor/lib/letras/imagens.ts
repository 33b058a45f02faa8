// The one cache of drawn texts: titles, caption cards and single words are images named by all that
// decides how they look, so that no render draws one twice.

import { createHash } from 'node:crypto';
import { chmod, lstat, mkdir, readFile, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { emComum, porInteiro } from '../sistema/uma-vez.ts';

const juntos = emComum<string>();

/**
 * The image for `chave`, drawn by `desenhar` only when it isn't there yet, with the record that
 * `desenhar` gave (plain JSON). `lugar` is a folder for temporary files and the beginning of the
 * file's name: "quobrin-legendas/m".
 *
 * The key must hold everything that changes the picture; of a font its `identidade`, not its name.
 */
export async function imagemEmCache<Registro extends object>(
  lugar: `${string}/${string}`,
  chave: unknown,
  desenhar: (arquivo: string) => Promise<Registro>,
): Promise<Registro & { arquivo: string }> {
  const [pasta = '', prefixo = ''] = lugar.split('/');
  const nome = createHash('sha1').update(JSON.stringify(chave)).digest('hex').slice(0, 24);
  const base = join(await pastaTemporaria(pasta), `${prefixo}${nome}`);
  const registro: Registro = JSON.parse(await juntos(base, () => buscarOuDesenhar(base, desenhar)));
  return { ...registro, arquivo: `${base}.png` };
}

/** The record as JSON. */
async function buscarOuDesenhar(base: string, desenhar: (arquivo: string) => Promise<object>) {
  const guardado = await lerRegistro(base);
  if (guardado) return guardado;
  let registro = '';
  await porInteiro(`${base}.png`, async (provisorio) => {
    registro = JSON.stringify(await desenhar(provisorio));
  });
  // Last, because only an image with its record counts.
  await gravarInteiro(`${base}.json`, registro);
  return registro;
}

/** Null unless image and record are both there and whole. */
async function lerRegistro(base: string): Promise<string | null> {
  try {
    const [imagem, registro] = await Promise.all([stat(`${base}.png`), readFile(`${base}.json`, 'utf8')]);
    JSON.parse(registro);
    return imagem.size > 0 ? registro : null;
  } catch {
    return null;
  }
}

/** A folder for temporary files that no other account of the machine can read or fill. */
export async function pastaTemporaria(nome: string): Promise<string> {
  const pessoa = process.getuid?.();
  // The system's temporary folder may be shared, and the plain name taken by another account.
  for (const tentativa of pessoa === undefined ? [nome] : [nome, `${nome}-${pessoa}`]) {
    const pasta = join(tmpdir(), tentativa);
    await mkdir(pasta, { recursive: true, mode: 0o700 }).catch(() => {});
    const ficha = await lstat(pasta);
    if (!ficha.isDirectory() || (pessoa !== undefined && ficha.uid !== pessoa)) continue;
    if (pessoa !== undefined && ficha.mode & 0o077) await chmod(pasta, 0o700);
    return pasta;
  }
  throw new Error(`a pasta temporária "${join(tmpdir(), nome)}" pertence a outra conta — apague-a`);
}

/** For files that can be made again: whole under their name or absent, without waiting for the disk. */
export async function gravarInteiro(arquivo: string, conteudo: string): Promise<void> {
  await porInteiro(arquivo, (provisorio) => writeFile(provisorio, conteudo));
}
