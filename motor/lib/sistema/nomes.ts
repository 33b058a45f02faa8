// How names become file names. The rules differ on purpose: each file is read by other people and programs.

import { basename, dirname, join, parse } from 'node:path';
import { semDispositivo } from '../../../comum/nomes.ts';
import { EH_WIN } from './plataforma.ts';

export { nomeDeProjeto } from '../../../comum/nomes.ts';

/** The name of an uploaded file, as near to its own as the disk allows; null for what names no file. */
export function nomeDeEntrada(nome: string, windows = EH_WIN): string | null {
  if (nome.length > 200 || /^\.*$|\p{Cc}/u.test(nome)) return null;
  // A dot in front would hide the file from the person.
  const aberto = nome.replace(/^\.(?!\.)/, '_').replace(/[/\\]/g, '_');
  return windows ? nomeNoWindows(aberto) || null : aberto;
}

/** Linux takes names of 255 bytes; the ending that tells two uploads of one name apart needs 10 of them. */
const BYTES = 245;

/** Drops letters before the extension until the disk takes the name: 90 Japanese letters are too many. */
export function encurtar(nome: string): string {
  const { name, ext } = parse(nome);
  const letras = [...name];
  while (letras.length && Buffer.byteLength(letras.join('') + ext) > BYTES) letras.pop();
  return letras.join('') + ext;
}

/**
 * Windows keeps some signs for itself. Dots and blanks at the end it drops, so that the file has another name
 * than the one we know; nothing may be left.
 */
export function nomeNoWindows(nome: string): string {
  return semDispositivo(nome.replace(/[<>:"|?*]/g, '_').replace(/[. ]+$/, ''));
}

/** The absolute path of a file that is to be written, under the nearest name that the disk takes. */
export function caminhoGravavel(caminho: string, windows = EH_WIN): string {
  return windows ? join(dirname(caminho), nomeNoWindows(basename(caminho))) : caminho;
}
