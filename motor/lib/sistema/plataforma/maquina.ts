// The machine the engine runs on. What depends on it takes the record as its last parameter, so
// that the branches of every system can be walked through on any machine.

import { type Dirent, existsSync } from 'node:fs';
import { opendir, readdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join, posix, win32 } from 'node:path';
import { fileURLToPath } from 'node:url';
import { espreitar } from './espreitar.ts';

export type Entrada = Pick<Dirent, 'name' | 'isSymbolicLink'>;

export type Maquina = {
  sistema: NodeJS.Platform;
  arco: string;
  env: NodeJS.ProcessEnv;
  /** The person's home folder. */
  casa: string;
  /** The folder that holds `recursos/` and `ferramentas/`. */
  raiz: string;
  /** Where an installed package keeps its real files, beside the app archive; null in a source tree. */
  pacote: string | null;
  existe(caminho: string): boolean;
  /** What stands in a folder; fails when it can't be listed. */
  listar(pasta: string): Promise<Entrada[]>;
  espreitar: typeof espreitar;
  /** Settles when the disk of the path has answered. */
  tocar(caminho: string): Promise<unknown>;
};

export const MAQUINA: Maquina = {
  sistema: process.platform,
  arco: process.arch,
  env: process.env,
  get casa() {
    return homedir();
  },
  get raiz() {
    return raiz();
  },
  get pacote() {
    return pacoteDe(fileURLToPath(import.meta.url));
  },
  existe: existsSync,
  listar: (pasta) => readdir(pasta, { withFileTypes: true }),
  espreitar,
  // Not `stat`, which the system answers from memory for a while after a disk was lost.
  tocar: async (caminho) => (await opendir(caminho)).close(),
};

export const EH_WIN = process.platform === 'win32';
export const EH_MAC = process.platform === 'darwin';
export const SUFIXO = EH_WIN ? '.exe' : '';

let raizAchada: string | undefined;

/** The nearest folder above this file that holds `recursos/`: the build writes to a folder inside it. */
export function raiz(): string {
  raizAchada ??= acharRaiz(dirname(fileURLToPath(import.meta.url)));
  return raizAchada;
}

function acharRaiz(pasta: string): string {
  if (existsSync(join(pasta, 'recursos'))) return pasta;
  if (dirname(pasta) === pasta) throw new Error('a pasta "recursos" do Quobrin não foi encontrada');
  return acharRaiz(dirname(pasta));
}

/**
 * An installed package runs from the archive `app.asar`, which no outside program can look into; the
 * path tells it also in a child process, where the desktop runtime doesn't name the folder.
 */
export function pacoteDe(arquivo: string): string | null {
  return /^(.+)[\\/]app\.asar(?:\.unpacked)?[\\/]/.exec(arquivo)?.[1] ?? null;
}

/** Joining and splitting paths as that machine's system does. */
export function caminhosDe(maquina: Maquina): typeof posix {
  return maquina.sistema === 'win32' ? win32 : posix;
}
