// Programs that work for long. Each leads a process group of its own, so that whatever it starts can be
// ended with it.

import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import { setTimeout as esperar } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { EH_WIN, MAQUINA, type Maquina } from '../plataforma.ts';
import { rodarPrograma } from '../processo.ts';

const ESPERA_ANTES_DE_MATAR = 2000;

const vivos = new Set<ChildProcess>();
let vigiando = false;

/** The program ends with the process that started it, and everything that it started ends with the program. */
export function iniciarFilho(
  programa: string,
  args: readonly string[],
  opcoes: SpawnOptions = {},
): ChildProcess {
  const filho = spawn(programa, args, { windowsHide: true, ...opcoes, detached: !EH_WIN });
  if (filho.pid === undefined) return filho;
  if (!vigiando) process.prependOnceListener('exit', matarTodos);
  vigiando = true;
  vivos.add(filho);
  filho.once('exit', () => {
    vivos.delete(filho);
    // What it left running works for nobody. The group keeps its number as long as it has a member.
    if (!EH_WIN) sinalizar(filho, 'SIGKILL');
  });
  return filho;
}

/** One of our own program files, with a channel for messages. Both outputs must be read. */
export function iniciarScript(
  arquivo: URL,
  args: readonly string[] = [],
  env: NodeJS.ProcessEnv = {},
): ChildProcess {
  return iniciarFilho(process.execPath, [fileURLToPath(arquivo), ...args], {
    stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
    // Without the switch, the desktop app's executable would open a second window.
    env: { ...process.env, ELECTRON_RUN_AS_NODE: '1', ...env },
  });
}

/** Ends a child with all that it started, and waits until it is gone. False when it runs on in spite of all. */
export async function matarArvore(
  filho: ChildProcess | undefined,
  maquina: Maquina = MAQUINA,
): Promise<boolean> {
  if (!filho) return true;
  const saiu = new Promise((resolver) => filho.once('exit', resolver));
  for (const sinal of ['SIGTERM', 'SIGKILL'] as const) {
    if (acabou(filho)) return true;
    if (maquina.sistema === 'win32') await taskkill(filho);
    else sinalizar(filho, sinal);
    await Promise.race([saiu, esperar(ESPERA_ANTES_DE_MATAR, undefined, { ref: false })]);
  }
  return acabou(filho);
}

function acabou({ pid, exitCode, signalCode }: ChildProcess): boolean {
  return pid === undefined || exitCode !== null || signalCode !== null;
}

/** By force at once: this process is ending, and couldn't wait for the answer to a polite request. */
function matarTodos(): void {
  for (const filho of vivos) {
    if (EH_WIN) void taskkill(filho);
    else sinalizar(filho, 'SIGKILL');
  }
}

function sinalizar(filho: ChildProcess, sinal: NodeJS.Signals): void {
  try {
    process.kill(-filho.pid!, sinal);
  } catch {
    // The child leads no process group. Node sends nothing to one that has ended.
    filho.kill('SIGKILL');
  }
}

async function taskkill(filho: ChildProcess): Promise<void> {
  const { status } = await rodarPrograma('taskkill', ['/PID', String(filho.pid), '/T', '/F'], {
    timeout: 5000,
  });
  // Missing, or forbidden. Node itself ends only the child, and Windows then ends what a Node process has started.
  if (status !== 0) filho.kill('SIGKILL');
}
