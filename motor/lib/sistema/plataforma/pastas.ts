// Where the person's data, the exported videos and the shipped resources live on each system.

import { mkdirSync } from 'node:fs';
import { discos } from './discos.ts';
import { caminhosDe, MAQUINA, type Maquina } from './maquina.ts';

/** Only computed: whoever writes there creates it. */
export function pastaDados(maquina: Maquina = MAQUINA): string {
  const { join } = caminhosDe(maquina);
  const { sistema, env, casa } = maquina;
  if (sistema === 'win32') return join(env.APPDATA || casa, 'Quobrin');
  if (sistema === 'darwin') return join(casa, 'Library', 'Application Support', 'Quobrin');
  return join(env.XDG_CONFIG_HOME || join(casa, '.config'), 'quobrin');
}

/** A shipped resource as a real file on disk, which outside programs can read. */
export function recursos(...partes: string[]): string {
  return recursosDe(MAQUINA, ...partes);
}

export function recursosDe(maquina: Maquina, ...partes: string[]): string {
  const { join } = caminhosDe(maquina);
  if (maquina.pacote) {
    const noPacote = join(maquina.pacote, 'recursos', ...partes);
    if (maquina.existe(noPacote)) return noPacote;
  }
  return join(maquina.raiz, 'recursos', ...partes);
}

/** The default folder for exported videos. */
export function pastaVideos(maquina: Maquina = MAQUINA): string {
  const { join } = caminhosDe(maquina);
  const doSistema = join(maquina.casa, maquina.sistema === 'win32' ? 'Videos' : 'Movies');
  if (maquina.existe(doSistema)) return doSistema;
  const propria = join(maquina.casa, 'Quobrin');
  try {
    mkdirSync(propria, { recursive: true });
    return propria;
  } catch {
    // Only now the home folder: the engine gives out what lies in the videos folder.
    return maquina.casa;
  }
}

/**
 * The folders worth offering when media are opened. The list is the caller's: a disk that answers only later
 * is added to it then.
 */
export async function pastasDeMidia(maquina: Maquina = MAQUINA): Promise<string[]> {
  const { join } = caminhosDe(maquina);
  const pastas = [
    pastaVideos(maquina),
    join(maquina.casa, 'Downloads'),
    join(maquina.casa, 'Desktop'),
  ].filter((pasta) => maquina.existe(pasta));
  const prontos = await discos(maquina, ({ caminho }) => pastas.push(caminho));
  pastas.push(...prontos.map(({ caminho }) => caminho));
  return pastas;
}
