// Whether the process that left a file behind still runs. Its number alone doesn't tell: the system
// gives the numbers of ended processes to new ones.

import { codigoDoErro } from '../../../comum/erros.ts';
import { EH_WIN } from './plataforma.ts';
import { rodarPrograma } from './processo.ts';

export type Dono = {
  pid: number;
  /** When it started, in milliseconds since the epoch; null when nobody wrote it down. */
  inicio: number | null;
};

/** Starts are known to the second, and read at different moments. */
const FOLGA = 5000;

export async function esteProcesso(): Promise<Dono> {
  // Asked the same way as `vive` asks: our own clock stands still while the computer sleeps.
  const inicio = (await olhar(process.pid))?.inicio ?? Date.now() - process.uptime() * 1000;
  return { pid: process.pid, inicio: Math.round(inicio) };
}

export async function vive({ pid, inicio }: Dono): Promise<boolean> {
  if (!Number.isSafeInteger(pid) || pid <= 0 || !existe(pid)) return false;
  if (inicio === null) return true;
  const real = await olhar(pid);
  // The process may have ended while `ps` was starting.
  if (!real) return existe(pid);
  return !real.zumbi && Math.abs(real.inicio - inicio) < FOLGA;
}

function existe(pid: number): boolean {
  try {
    process.kill(pid, 0);
    return true;
  } catch (erro) {
    // Another account's process may not be signalled, but it is there.
    return codigoDoErro(erro) === 'EPERM';
  }
}

/**
 * Null where it can't be learned, as on Windows. A zombie has ended but keeps its number until its parent
 * collects it, which the first process of a container may do late or never.
 */
async function olhar(pid: number): Promise<{ inicio: number; zumbi: boolean } | null> {
  if (EH_WIN) return null;
  const fim = await rodarPrograma('ps', ['-o', 'stat=', '-o', 'etime=', '-p', String(pid)], {
    timeout: 3000,
  });
  const [estado = '', idade = ''] = fim.stdout.trim().split(/\s+/);
  const segundos = lerEtime(idade);
  return segundos === null ? null : { inicio: Date.now() - segundos * 1000, zumbi: estado.startsWith('Z') };
}

/** "[[dd-]hh:]mm:ss" in seconds: the one form that the `ps` of macOS and of Linux share. */
export function lerEtime(texto: string): number | null {
  const partes = /^(?:(?:(\d+)-)?(\d+):)?(\d+):(\d+)$/.exec(texto.trim());
  if (!partes) return null;
  const [dias = 0, horas = 0, minutos = 0, segundos = 0] = partes.slice(1).map((parte) => Number(parte ?? 0));
  return ((dias * 24 + horas) * 60 + minutos) * 60 + segundos;
}
