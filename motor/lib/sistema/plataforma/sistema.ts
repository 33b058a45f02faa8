// What the engine asks of the system's own tools: open a file, show it in its folder, look at a port.

import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process';
import { posix, win32 } from 'node:path';
import { rodarPrograma } from '../processo.ts';
import { MAQUINA, type Maquina } from './maquina.ts';

export type Comando = { programa: string; args: string[]; literal?: boolean };

/** Opens a file, a folder or a web address with the system's program for it. */
export function abrir(alvo: string): ChildProcess {
  return soltar(comandoAbrir(alvo));
}

/** Shows a file selected in the system's file browser. */
export function revelar(arquivo: string): ChildProcess {
  return soltar(comandoRevelar(arquivo));
}

/** The target is one argument and no interpreter reads it: "a&calc.mp4" must not become two commands. */
export function comandoAbrir(alvo: string, maquina: Maquina = MAQUINA): Comando {
  const programa = navegadorDeArquivos(maquina);
  if (maquina.sistema !== 'win32') return { programa, args: [alvo] };
  // The explorer splits at "=" and "," what stands outside quotes, and Node quotes only what holds a blank.
  return { programa, args: [`"${alvo.replaceAll('"', '%22')}"`], literal: true };
}

export function comandoRevelar(arquivo: string, maquina: Maquina = MAQUINA): Comando {
  const programa = navegadorDeArquivos(maquina);
  if (maquina.sistema === 'darwin') return { programa, args: ['-R', arquivo] };
  if (maquina.sistema !== 'win32') return { programa, args: [posix.dirname(arquivo)] };
  // The explorer wants the quotes around the path alone, while Node would put them around it all. No
  // Windows path holds a quote, so none can end the argument early.
  const caminho = win32.normalize(arquivo).replaceAll('"', '');
  return { programa, args: [`/select,"${caminho}"`], literal: true };
}

function navegadorDeArquivos({ sistema }: Maquina): string {
  if (sistema === 'win32') return 'explorer';
  return sistema === 'darwin' ? 'open' : 'xdg-open';
}

/** Starts a program that outlives the engine. */
export function soltar(
  { programa, args, literal = false }: Comando,
  opcoes: Pick<SpawnOptions, 'cwd' | 'windowsHide'> = {},
): ChildProcess {
  const filho = spawn(programa, args, {
    ...opcoes,
    stdio: 'ignore',
    // Elsewhere an interrupt in the engine's terminal would close the opened program with it.
    detached: process.platform !== 'win32',
    windowsVerbatimArguments: literal,
    // The desktop app's switch for the engine: a program built on the same host would open no window.
    env: { ...process.env, ELECTRON_RUN_AS_NODE: undefined },
  });
  // Without a listener Node would end the engine where there is no such program.
  filho.on('error', () => {});
  filho.unref();
  return filho;
}

/** Does some program hold the port? A question that can't be answered counts as no. */
export async function portaOcupada(porta: number): Promise<boolean> {
  if (process.platform === 'win32') {
    const { status, stdout } = await rodarPrograma('netstat', ['-ano'], { timeout: 8000 });
    return status === 0 && escutaEm(stdout, porta);
  }
  return (await rodarPrograma('lsof', [`-ti:${porta}`], { timeout: 8000 })).status === 0;
}

/**
 * Reads what netstat prints: a line has the own address, then the other side's. Whoever listens has port 0
 * there, while the word for it depends on the language of Windows.
 */
export function escutaEm(netstat: string, porta: number): boolean {
  return new RegExp(`^\\s*TCP\\s+\\S+:${porta}\\s+\\S+:0\\s`, 'm').test(netstat);
}
