// The one cache of drawn texts: titles, caption cards and single words are images named by all that
// decides how they look, so that no render draws one twice.

import { createHash } from 'node:crypto';
import { readFile, stat, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pastaTemporaria } from '../sistema/cache.ts';
import { colocarUmaVez, emComum, porInteiro } from '../sistema/uma-vez.ts';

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
  const desenhada = async (provisorio: string): Promise<void> => {
    registro = JSON.stringify(await desenhar(provisorio));
  };
  await porInteiro(`${base}.png`, desenhada, colocarUmaVez);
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

/** For files that can be made again: whole under their name or absent, without waiting for the disk. */
export async function gravarInteiro(arquivo: string, conteudo: string): Promise<void> {
  await porInteiro(arquivo, (provisorio) => writeFile(provisorio, conteudo));
}
