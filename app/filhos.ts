// The shell's child processes. The engine's code never runs in the shell itself, where it would hold
// the window.

import { type ChildProcess, spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { Consulta, Consultas, FimDeConsulta } from '../comum/api.ts';

/**
 * Node reads files with four threads, and a disk that is lost keeps one for each film that plays from it: the engine
 * could not even save the project. The page has six connections. Only whoever starts a process can set this.
 */
export const FIOS: NodeJS.ProcessEnv = { UV_THREADPOOL_SIZE: '16' };

export function iniciarMotor(env: NodeJS.ProcessEnv): ChildProcess {
  return iniciarScript('painel.js', [], env, 'pipe');
}

export function consultar<Nome extends keyof Consultas>(
  nome: Nome,
  pergunta: Consultas[Nome]['pergunta'],
): Promise<Consultas[Nome]['resposta']> {
  return new Promise((resolver, rejeitar) => {
    const consulta: Consulta<Nome> = { nome, pergunta };
    iniciarScript('consulta.js', [JSON.stringify(consulta)], {}, 'ignore')
      .on('message', (fim: FimDeConsulta<Nome>) =>
        'erro' in fim ? rejeitar(new Error(fim.erro)) : resolver(fim.resposta),
      )
      .on('error', rejeitar)
      // Not 'exit', which may come before the last message has been read.
      .on('close', (codigo) => rejeitar(new Error(`a consulta ao motor terminou com código ${codigo}`)));
  });
}

export async function matarArvore(pid: number): Promise<void> {
  const codigo = await new Promise((resolver) => {
    spawn('taskkill', ['/PID', String(pid), '/T', '/F'], {
      stdio: 'ignore',
      windowsHide: true,
      timeout: 5000,
    })
      .on('error', resolver)
      .on('close', resolver);
  });
  if (codigo === 0) return;
  try {
    // Windows ends with the engine what that has started.
    process.kill(pid, 'SIGKILL');
  } catch {
    // It has ended by itself meanwhile.
  }
}

/** The child ends by itself when the channel closes, also after a crash of the shell. */
function iniciarScript(
  programa: string,
  args: readonly string[],
  env: NodeJS.ProcessEnv,
  saidas: 'pipe' | 'ignore',
): ChildProcess {
  const arquivo = fileURLToPath(new URL(`../motor/${programa}`, import.meta.url));
  return spawn(process.execPath, [arquivo, ...args], {
    stdio: ['ignore', saidas, saidas, 'ipc'],
    env: { ...FIOS, ...process.env, ...env, ELECTRON_RUN_AS_NODE: '1' },
    // In the window's own process group, Ctrl+C in the terminal would end the exports while the window still
    // asks whether to close.
    detached: process.platform !== 'win32',
    windowsHide: true,
  });
}
