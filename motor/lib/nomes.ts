// How names become file names. The rules differ on purpose: each file is read by other people and programs.

import { EH_WIN } from './plataforma.ts';

export { nomeDeProjeto } from '../../comum/nomes.ts';

/** Signs and names that Windows keeps for itself, whatever the extension. */
const SINAIS_DO_WINDOWS = /[<>:"|?*]/g;
const NOMES_DO_WINDOWS = /^(?=(?:con|prn|aux|nul|com\d|lpt\d) *\.)/i;

/** The name of an uploaded file, as near to its own as the disk allows; null for what names no file. */
export function nomeDeEntrada(nome: string, windows = EH_WIN): string | null {
  if (nome.length > 200 || /^\.*$|\p{Cc}/u.test(nome)) return null;
  // A dot in front would hide the file from the person.
  const aberto = nome.replace(/^\.(?!\.)/, '_').replace(/[/\\]/g, '_');
  return windows ? aberto.replace(SINAIS_DO_WINDOWS, '_').replace(NOMES_DO_WINDOWS, '_') : aberto;
}
