// Notices that the engine in memory is older than the program on disk, after an update or a new build:
// the page comes fresh from disk and would talk to an engine that doesn't know it.

import { stat } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';

const PROGRAMA = fileURLToPath(new URL('../../painel.js', import.meta.url));

let aoSubir = 0;

/** Belongs to the start of the process. */
export async function lembrarPrograma(): Promise<void> {
  aoSubir = await alteradoEm();
}

export async function programaMudou(): Promise<boolean> {
  const agora = await alteradoEm();
  return agora !== 0 && agora !== aoSubir;
}

/** 0 when it can't be told: in the middle of an update there may be no program. */
async function alteradoEm(): Promise<number> {
  return (await stat(PROGRAMA).catch(() => null))?.mtimeMs ?? 0;
}
