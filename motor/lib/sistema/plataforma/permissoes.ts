// Keeps other accounts of the machine out of the person's data.

import { chmodSync, mkdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { MAQUINA, type Maquina } from './maquina.ts';
import { pastaDados } from './pastas.ts';

export const ARQUIVOS_PRIVADOS = ['config.json', 'aprendizado.json', 'acervo.json'] as const;

export type Endurecimento = {
  dir: string;
  /** What had been open to others: "." for the folder itself, else the file's name. */
  corrigidos: string[];
  /** False on Windows, where the profile folder's access list already does it. */
  aplicavel: boolean;
};

/**
 * The folder's mode bars all that is inside, also what comes later; the files' modes still protect
 * them when they are copied elsewhere. Never throws: a real obstacle shows at the first write.
 */
export function endurecerDados(maquina: Maquina = MAQUINA): Endurecimento {
  const dir = pastaDados(maquina);
  if (maquina.sistema === 'win32') return { dir, corrigidos: [], aplicavel: false };
  try {
    mkdirSync(dir, { recursive: true, mode: 0o700 });
  } catch {
    return { dir, corrigidos: [], aplicavel: true };
  }
  const corrigidos = fechar(dir, 0o700) ? ['.'] : [];
  corrigidos.push(...ARQUIVOS_PRIVADOS.filter((nome) => fechar(join(dir, nome), 0o600)));
  return { dir, corrigidos, aplicavel: true };
}

/** Takes away every right of group and others; tells whether there was one. */
function fechar(caminho: string, modo: number): boolean {
  try {
    if ((statSync(caminho).mode & 0o077) === 0) return false;
    chmodSync(caminho, modo);
    return true;
  } catch {
    return false;
  }
}
