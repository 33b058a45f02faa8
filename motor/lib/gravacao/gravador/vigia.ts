// The program that outlives a recorder's owner: when its standard input closes, the owner is gone, and it
// ends the recording in the owner's place. An owner that sees ffmpeg end kills it before that.

import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { setTimeout as esperar } from 'node:timers/promises';
import { iniciadoDireto } from '../../sistema/direto.ts';
import { renomear as darNome } from '../../sistema/renomear.ts';

export type Vigiado = {
  /** ffmpeg's process number. */
  pid: number;
  /** The number of the program that feeds ffmpeg. */
  fonte?: number | undefined;
  pelaEntrada: boolean;
  /** When the owner is gone, the closed file gets its final name. */
  renomear?: { de: string; para: string } | undefined;
  /** When the owner is gone, these files and folders are deleted. */
  apagar?: readonly string[] | undefined;
};

/** The signals for an ffmpeg that doesn't end, each after waiting so many milliseconds more. */
const INSISTENCIA = [
  { espera: 1000, sinal: 'SIGINT' },
  { espera: 1500, sinal: 'SIGKILL' },
] as const;
const PASSO = 25;

if (iniciadoDireto(import.meta.url)) await vigiar(JSON.parse(process.argv[2] ?? ''));

async function vigiar({ pid, fonte, pelaEntrada, renomear, apagar = [] }: Vigiado): Promise<void> {
  // A broken pipe tells the same as a closed one.
  await once(process.stdin.resume(), 'end').catch(() => {});
  if (pelaEntrada) sinalizar(fonte, 'SIGTERM');
  else process.stdout.on('error', () => {}).write('q\n');
  for (const { espera, sinal } of INSISTENCIA) {
    if (await terminou(pid, espera)) break;
    sinalizar(pid, sinal);
  }
  sinalizar(fonte, 'SIGKILL');
  // Windows renames no file that a dying program still holds.
  await terminou(pid, 200);
  // Nobody is left to hear of a failure: the take then stays under its partial name.
  await Promise.allSettled([
    renomear && darNome(renomear.de, renomear.para),
    ...apagar.map((caminho) => rm(caminho, { recursive: true, force: true })),
  ]);
}

async function terminou(pid: number, espera: number): Promise<boolean> {
  // Its own pauses are counted: a clock would run on while the computer sleeps.
  for (let passou = 0; passou < espera; passou += PASSO) {
    if (!sinalizar(pid, 0)) return true;
    await esperar(PASSO);
  }
  return false;
}

/** False when there is no such process. */
function sinalizar(pid: number | undefined, sinal: NodeJS.Signals | 0): boolean {
  try {
    return pid !== undefined && process.kill(pid, sinal);
  } catch {
    return false;
  }
}
