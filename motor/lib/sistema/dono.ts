// Whether the process that left a file behind still runs. Its number alone doesn't tell: the system
// gives the numbers of ended processes to new ones.

import { readFile } from 'node:fs/promises';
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

/** A Mac tells starts to the second, and earlier versions worked them out from a process's age. */
const FOLGA = 5000;

let eu: Promise<Dono> | undefined;

export function esteProcesso(): Promise<Dono> {
  eu ??= apresentar();
  return eu;
}

/** Of a process that was started a moment ago, or that the system knows. */
export async function donoDe(pid: number, idade = 0): Promise<Dono & { inicio: number }> {
  // Asked the same way as `vive` asks: a process's own clock stands still while the computer sleeps.
  return { pid, inicio: (await olhar(pid))?.inicio ?? Math.round(agora() - idade) };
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
  // The process may have ended while it was looked for.
  if (!real) return existe(pid);
  // Earlier versions wrote the time of day on every system.
  const relogios = [0, Date.now() - agora()];
  return !real.zumbi && relogios.some((desvio) => Math.abs(real.inicio + desvio - inicio) < FOLGA);
}

/**
 * The clock by which a start stays the same when the time of day is set. Linux counts it from the boot; macOS keeps the
 * time of day that it was, which it never corrects.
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

/** A zombie has ended but keeps its number until its parent collects it, which the first process of a container may do late or never. */
type Visto = { inicio: number; zumbi: boolean };

/**
 * Null where it can't be learned, as on Windows. The system is asked for the start and not for the age: that would have
 * to be taken from a clock read at another moment, and on a busy machine the answer takes seconds.
 */
async function olhar(pid: number): Promise<Visto | null> {
  if (EH_WIN) return null;
  if (!EH_MAC) return lerStat(await readFile(`/proc/${pid}/stat`, 'latin1').catch(() => ''));
  const fim = await rodarPrograma('ps', ['-o', 'stat=', '-o', 'lstart=', '-p', String(pid)], {
    timeout: 3000,
    env: { ...process.env, LC_ALL: 'C', TZ: 'UTC0' },
  });
  return lerPs(fim.stdout);
}

/** Of Linux: "12 (name) S …", where the name may hold blanks and brackets. The start is the 22nd field, in hundredths. */
export function lerStat(texto: string): Visto | null {
  const campos = texto.slice(texto.lastIndexOf(')') + 2).split(' ');
  return vistoDe(campos[0], Number(campos[19]) * 10);
}

/** Of a Mac: "Ss   Tue Dec 29 05:31:00 2026". */
export function lerPs(texto: string): Visto | null {
  const [estado, ...inicio] = texto.trim().split(/\s+/);
  return vistoDe(estado, Date.parse(`${inicio.join(' ')} UTC`));
}

function vistoDe(estado = '', inicio: number): Visto | null {
  return Number.isNaN(inicio) ? null : { inicio, zumbi: estado.startsWith('Z') };
}
