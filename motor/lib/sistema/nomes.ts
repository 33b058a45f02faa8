// How names become file names. The rules differ on purpose: each file is read by other people and programs.

import { EH_WIN } from './plataforma.ts';

export { nomeDeProjeto } from '../../../comum/nomes.ts';

/** The name of an uploaded file, as near to its own as the disk allows; null for what names no file. */
export function nomeDeEntrada(nome: string, windows = EH_WIN): string | null {
  if (nome.length > 200 || /^\.*$|\p{Cc}/u.test(nome)) return null;
  // A dot in front would hide the file from the person.
  const aberto = nome.replace(/^\.(?!\.)/, '_').replace(/[/\\]/g, '_');
  return windows ? nomeNoWindows(aberto) || null : aberto;
}

/**
 * Windows keeps some signs for itself, and a few names for devices, whatever their extension. Dots and
 * blanks at the end it drops, so that the file has another name than the one we know; nothing may be left.
 */
export function nomeNoWindows(nome: string): string {
  return nome
    .replace(/[<>:"|?*]/g, '_')
    .replace(/[. ]+$/, '')
    .replace(/^(?=(?:con|prn|aux|nul|com\d|lpt\d) *(?:\.|$))/i, '_');
}
