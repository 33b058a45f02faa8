// The folders that the person looked into with the media browser: their files may be used for a while.

import { realpath } from 'node:fs/promises';
import path from 'node:path';
import { MAQUINA } from '../../sistema/plataforma.ts';
import { dentroDe } from './dentro.ts';
import { pastaReal } from './pasta-real.ts';

export type Navegada = {
  liberada: boolean;
  /** Why not; empty when it is. */
  motivo: string;
};

const VALIDADE = 6 * 60 * 60 * 1000;
const MAXIMO = 64;

/** Folders of the system, as their path below the disk's root. */
const PROIBIDAS = [
  ...['etc', 'private/etc', 'system', 'usr', 'bin', 'sbin', 'dev', 'cores', 'library'],
  ...['windows', 'program files', 'program files (x86)', 'programdata'],
];

/** Real path and moment of expiry, the folder browsed longest ago first. */
const navegadas = new Map<string, number>();

/** Also for one on a disk that is away: its files may be used once they are back. */
export async function registrarNavegada(pasta: string): Promise<Navegada> {
  const real = await pastaReal(pasta);
  const motivo = motivoContra(real, await realpath(MAQUINA.casa).catch(() => null));
  if (motivo) return { liberada: false, motivo };
  // Set anew, it would keep its old place.
  navegadas.delete(real);
  navegadas.set(real, Date.now() + VALIDADE);
  for (const antiga of navegadas.keys()) {
    if (navegadas.size <= MAXIMO) break;
    navegadas.delete(antiga);
  }
  return { liberada: true, motivo: '' };
}

/** Whole disks, the whole home and what programs keep there hold more than the person meant to show. */
export function motivoContra(real: string, casa: string | null, caminhos = path): string {
  const { parse, relative, sep } = caminhos;
  const dentro = (caminho: string, raiz: string): boolean => dentroDe(caminho, raiz, caminhos);
  const partes = (caminho: string): string[] => caminho.split(sep).filter(Boolean);
  const { root } = parse(real);

  // A drive letter counts: on Windows people keep videos right under it.
  if (partes(real).length < 2 || real === root) return 'raiz do disco';
  if (casa !== null && dentro(casa, real)) return 'pasta pessoal inteira (escolha uma subpasta)';
  if (casa !== null && dentro(real, casa)) {
    return partes(relative(casa, real)).some((parte) => parte.startsWith('.')) ? 'pasta oculta' : '';
  }
  const abaixoDaRaiz = partes(real.slice(root.length)).join('/').toLowerCase();
  const proibida = PROIBIDAS.some((pasta) => `${abaixoDaRaiz}/`.startsWith(`${pasta}/`));
  return proibida ? 'pasta do sistema' : '';
}

/** The folders still valid. */
export function dirsNavegados(): string[] {
  for (const [pasta, validade] of navegadas) if (validade < Date.now()) navegadas.delete(pasta);
  return [...navegadas.keys()];
}

/** Using a file keeps its folder open. The order stays: it is that of browsing. */
export function renovarNavegadas(real: string): void {
  for (const pasta of navegadas.keys())
    if (dentroDe(real, pasta)) navegadas.set(pasta, Date.now() + VALIDADE);
}
