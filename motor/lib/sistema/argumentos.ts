// The words after a program's name on the command line.

import { basename, relative } from 'node:path';
import { EH_WIN, MAQUINA } from './plataforma.ts';

/** Of `--nome=valor`, everything after the first "="; when it is given twice, the first counts. */
export function valorDe(args: readonly string[], nome: string): string | undefined {
  const inicio = `--${nome}=`;
  return args.find((arg) => arg.startsWith(inicio))?.slice(inicio.length);
}

/** Empty where the flag is missing or names no file. */
export function caminhoDe(args: readonly string[], nome: string): string {
  return daCasa(valorDe(args, nome) ?? '');
}

/** A path with the home folder in place of a "~" before it, which shells leave as it is after "=" and ",". */
export function daCasa(caminho: string): string {
  return caminho.replace(/^~(?=[/\\]|$)/, () => MAQUINA.casa);
}

/** How this program was started: installed, by its name; in a source tree, as a file given to Node. */
export function comandoDesteProcesso(arquivo = process.argv[1] ?? ''): string {
  return /\.js$/.test(arquivo) ? `node ${relative('', arquivo)}` : basename(arquivo);
}

/** Lines that show how to start a program, with their paths as this system writes them: "/a.mp4" is "C:\a.mp4". */
export function usoDesteSistema(linhas: readonly string[], windows = EH_WIN): string[] {
  return linhas.map((linha) => (windows ? linha.replace(/(?<=[=",])\/(?=\w)/g, 'C:\\') : linha));
}
