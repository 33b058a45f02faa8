// Finds the outside programs (the copy shipped with the app first, the search path last) and asks whether
// they answer.

import { rodarPrograma } from '../processo.ts';
import { caminhosDe, MAQUINA, type Maquina } from './maquina.ts';

const achados = new WeakMap<Maquina, Map<string, string>>();

/** The folders searched for shipped programs, in order. */
export function pastasDeBinario(maquina: Maquina = MAQUINA): string[] {
  const { join } = caminhosDe(maquina);
  const bases = maquina.pacote ? [maquina.pacote, maquina.raiz] : [maquina.raiz];
  return bases
    .map((base) => join(base, 'ferramentas', 'bin'))
    .flatMap((pasta) => [join(pasta, `${maquina.sistema}-${maquina.arco}`), pasta]);
}

/**
 * Homebrew's `ffmpeg` draws no text. Its `ffmpeg-full` does, but is kept off the search path; where the person
 * has put it there, the order of that path counts.
 */
export function pastasDoHomebrew({ sistema, env }: Maquina = MAQUINA): string[] {
  if (sistema !== 'darwin') return [];
  const pastas = ['/opt/homebrew', '/usr/local'].map((base) => `${base}/opt/ffmpeg-full/bin`);
  const noPath = (env.PATH ?? '').split(':');
  return pastas.some((pasta) => noPath.includes(pasta)) ? [] : pastas;
}

/** Whether a path that `bin` gave is that of a shipped copy. */
export function vemJunto(caminho: string, maquina: Maquina = MAQUINA): boolean {
  return pastasDeBinario(maquina).includes(caminhosDe(maquina).dirname(caminho));
}

/**
 * The full path of the shipped copy or of Homebrew's, else the bare name for the search path. Only finds are
 * remembered: a program installed while the engine runs is found by the next call.
 */
export function bin(nome: string, maquina: Maquina = MAQUINA): string {
  const lembrados = achados.get(maquina) ?? new Map<string, string>();
  achados.set(maquina, lembrados);
  const lembrado = lembrados.get(nome);
  if (lembrado) return lembrado;

  const arquivo = maquina.sistema === 'win32' ? `${nome}.exe` : nome;
  const { join } = caminhosDe(maquina);
  const achado = [...pastasDeBinario(maquina), ...pastasDoHomebrew(maquina)]
    .map((pasta) => join(pasta, arquivo))
    .find((caminho) => maquina.existe(caminho));
  if (achado) {
    lembrados.set(nome, achado);
    return achado;
  }
  // On Windows python3.exe is a shortcut that opens the store instead of running.
  return maquina.sistema === 'win32' && nome === 'python3' ? 'python.exe' : arquivo;
}

/** Does the program answer? Many end with status 1 after printing their version. */
export async function funciona(
  nome: string,
  argumento = '-version',
  espera = 8000,
  maquina: Maquina = MAQUINA,
): Promise<boolean> {
  const fim = await rodarPrograma(bin(nome, maquina), [argumento], {
    timeout: espera,
    killSignal: 'SIGKILL',
  });
  return fim.error === null && (fim.status === 0 || fim.status === 1);
}

let comPillow: string | undefined;

/**
 * The Python to run for drawing text: one that has Pillow where there is one, else the usual one,
 * whose own message then says what it lacks.
 */
export async function python(): Promise<string> {
  comPillow ??= (await pythonComPillow()) ?? undefined;
  return comPillow ?? bin('python3');
}

/** Asked anew at each call. */
export async function pythonComPillow(espera = 15_000, maquina: Maquina = MAQUINA): Promise<string | null> {
  const candidatos = [bin('python3', maquina)];
  // Version managers put a bare Python before the one that the system's packages serve. Not on macOS,
  // where this path opens a dialogue that offers developer tools.
  if (maquina.sistema !== 'win32' && maquina.sistema !== 'darwin') candidatos.push('/usr/bin/python3');
  for (const candidato of candidatos) {
    const fim = await rodarPrograma(candidato, ['-c', 'from PIL import Image, ImageDraw, ImageFont'], {
      timeout: espera,
      killSignal: 'SIGKILL',
    });
    if (fim.status === 0) return candidato;
  }
  return null;
}
