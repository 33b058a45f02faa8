// Where the person's data, the exported videos and the shipped resources live on each system.

import { mkdirSync } from 'node:fs';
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

/** The folders worth offering when media are opened. */
export function pastasDeMidia(maquina: Maquina = MAQUINA): string[] {
  const { join } = caminhosDe(maquina);
  return [
    pastaVideos(maquina),
    join(maquina.casa, 'Downloads'),
    join(maquina.casa, 'Desktop'),
    ...discos(maquina).map((disco) => disco.caminho),
  ].filter((pasta) => maquina.existe(pasta));
}

export type Disco = { nome: string; caminho: string };

/** The external disks that can be listed: a card reader without a card has a letter and can't. */
export function discos(maquina: Maquina = MAQUINA): Disco[] {
  return possiveisDiscos(maquina).filter((disco) => nomesEm(disco.caminho, maquina) !== null);
}

function possiveisDiscos(maquina: Maquina): Disco[] {
  if (maquina.sistema === 'win32') {
    // C is the system's disk, reached through the person's own folders.
    return [...'DEFGHIJKLMNOPQRSTUVWXYZ'].map((letra) => ({
      nome: `Disco ${letra}:`,
      caminho: `${letra}:\\`,
    }));
  }
  const montagem = maquina.sistema === 'darwin' ? '/Volumes' : '/media';
  const nomes = nomesEm(montagem, maquina) ?? [];
  return nomes.map((nome) => ({ nome, caminho: `${montagem}/${nome}` }));
}

function nomesEm(pasta: string, maquina: Maquina): string[] | null {
  try {
    return maquina.listar(pasta);
  } catch {
    return null;
  }
}
