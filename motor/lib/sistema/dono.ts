// Whether the process that left a file behind still runs. Its number alone doesn't tell: the system
// gives the numbers of ended processes to new ones.

import { uptime } from 'node:os';
import { codigoDoErro } from '../../../comum/erros.ts';
import { numero } from '../../../comum/numeros.ts';
import { registro } from '../../../comum/registro.ts';
import { EH_MAC, EH_WIN } from './plataforma.ts';
import { rodarPrograma } from './processo.ts';
import { darSinal, temSinal } from './sinal.ts';

export type Dono = {
  pid: number;
  /** When it started, in milliseconds on the clock of `agora`; null when nobody wrote it down. */
  inicio: number | null;
};

/** Starts are known to the second, and read at different moments. */
const FOLGA = 5000;

let eu: Promise<Dono> | undefined;

export function esteProcesso(): Promise<Dono> {
  eu ??= apresentar();
  return eu;
}

/** Of a process that was started a moment ago, or that the system tells the age of. */
export async function donoDe(pid: number, idade = 0): Promise<Dono & { inicio: number }> {
  // Asked the same way as `vive` asks: a process's own clock stands still while the computer sleeps.
  return { pid, inicio: Math.round(agora() - ((await olhar(pid))?.idade ?? idade)) };
}

/** As a note in JSON has it. */
export function lerDono(nota: unknown): Dono {
  const { pid, inicio } = registro(nota);
  return { pid: numero(pid), inicio: typeof inicio === 'number' ? inicio : null };
}

async function apresentar(): Promise<Dono> {
  const este = await donoDe(process.pid, process.uptime() * 1000);
  return EH_WIN && !(await darSinal(este)) ? { ...este, inicio: null } : este;
}

export async function vive({ pid, inicio }: Dono): Promise<boolean> {
  if (!Number.isSafeInteger(pid) || pid <= 0 || !existe(pid)) return false;
  if (inicio === null) return true;
  if (EH_WIN) return temSinal({ pid, inicio });
  const real = await olhar(pid);
  // The process may have ended while `ps` was starting.
  if (!real) return existe(pid);
  // Earlier versions wrote the time of day on every system.
  return !real.zumbi && [agora(), Date.now()].some((hora) => Math.abs(hora - real.idade - inicio) < FOLGA);
}

/**
 * The clock by which a start stays the same when the time of day is set. Linux counts a process's age from the boot;
 * macOS subtracts the start's time of day, which it never corrects.
 */
function agora(): number {
  return EH_MAC ? Date.now() : uptime() * 1000;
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
async function olhar(pid: number): Promise<{ idade: number; zumbi: boolean } | null> {
  if (EH_WIN) return null;
  const fim = await rodarPrograma('ps', ['-o', 'stat=', '-o', 'etime=', '-p', String(pid)], {
    timeout: 3000,
  });
  const [estado = '', idade = ''] = fim.stdout.trim().split(/\s+/);
  const segundos = lerEtime(idade);
  return segundos === null ? null : { idade: segundos * 1000, zumbi: estado.startsWith('Z') };
}

/** "[[dd-]hh:]mm:ss" in seconds: the one form that the `ps` of macOS and of Linux share. */
export function lerEtime(texto: string): number | null {
  const partes = /^(?:(?:(\d+)-)?(\d+):)?(\d+):(\d+)$/.exec(texto.trim());
  if (!partes) return null;
  const [dias = 0, horas = 0, minutos = 0, segundos = 0] = partes.slice(1).map((parte) => Number(parte ?? 0));
  return ((dias * 24 + horas) * 60 + minutos) * 60 + segundos;
}
