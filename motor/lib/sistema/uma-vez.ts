// Files that can be made again, such as thumbnails, proxies, waveforms and drawn texts: each is made once,
// however many ask, and nobody sees half of one.

import { rmSync } from 'node:fs';
import { mkdir, readdir, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { vive } from './dono.ts';
import { renomear } from './renomear.ts';
import { tomarNome } from './tomar-nome.ts';

/** Writes the file to the path that it is given. */
export type Fazer = (provisorio: string) => Promise<unknown>;

const juntos = emComum<string>();

/** The path `arquivo` again, once there is a file. Fails like `fazer`, or when that wrote nothing. */
export function feitoUmaVez(arquivo: string, fazer: Fazer): Promise<string> {
  return juntos(arquivo, async () => {
    if (await estaFeito(arquivo)) return arquivo;
    await mkdir(dirname(arquivo), { recursive: true });
    await apagarRestosUmaVez(dirname(arquivo));
    return porInteiro(arquivo, fazer, colocarUmaVez);
  });
}

/** After a power cut the name may stand there without its content. */
export function estaFeito(arquivo: string): Promise<boolean> {
  return stat(arquivo).then(
    ({ size }) => size > 0,
    () => false,
  );
}

/** All who ask for the same thing meanwhile share one run, and its failure. */
export function emComum<R>(): (chave: string, trabalho: () => Promise<R>) => Promise<R> {
  const emCurso = new Map<string, Promise<R>>();
  return (chave, trabalho) => {
    let vez = emCurso.get(chave);
    if (!vez) {
      vez = trabalho().finally(() => emCurso.delete(chave));
      emCurso.set(chave, vez);
    }
    return vez;
  };
}

let escritos = 0;

/** `arquivo` is written anew, whole or not at all. Gives the path back. */
export async function porInteiro(
  arquivo: string,
  fazer: Fazer,
  colocar: (provisorio: string, arquivo: string) => Promise<unknown> = renomear,
): Promise<string> {
  // Another engine may be at it too. The extension stays: programs tell the format by it.
  const provisorio = arquivo.replace(/(\.\w+)$/, `.${process.pid}-${escritos++}.parcial$1`);
  levarNoFim(provisorio);
  try {
    await fazer(provisorio);
    await colocar(provisorio, arquivo);
    return arquivo;
  } finally {
    const apagar = async (maxRetries: number): Promise<void> => {
      await rm(provisorio, { force: true, maxRetries });
      provisorios.delete(provisorio);
    };
    // On Windows a virus scanner may have it open, but the file itself is in its place already: nobody waits.
    await apagar(0).catch(() => void apagar(13).catch(() => {}));
  }
}

/** For what is the same whoever makes it: another engine may have made it meanwhile, and be reading it already. */
export async function colocarUmaVez(provisorio: string, arquivo: string): Promise<void> {
  if (!(await tomarNome(provisorio, arquivo)))
    await renomear(provisorio, arquivo, async () => !(await estaFeito(arquivo)));
}

const provisorios = new Set<string>();
let vigiando = false;

/** An engine that ends has no time to wait for what it has begun. */
function levarNoFim(provisorio: string): void {
  provisorios.add(provisorio);
  if (!vigiando) process.once('exit', apagarProvisorios);
  vigiando = true;
}

function apagarProvisorios(): void {
  for (const provisorio of provisorios)
    try {
      rmSync(provisorio, { force: true });
    } catch {
      // Windows keeps what a dying program still holds open; the next engine removes it.
    }
}

const vistas = new Set<string>();

async function apagarRestosUmaVez(pasta: string): Promise<void> {
  if (vistas.has(pasta)) return;
  vistas.add(pasta);
  await apagarRestos(pasta);
}

/** Removes the partial files that killed processes left in the folder. */
export async function apagarRestos(pasta: string): Promise<void> {
  for (const nome of await readdir(pasta))
    if (await abandonado(nome)) await rm(join(pasta, nome), { force: true }).catch(() => {});
}

/** Begun by a process that is gone. Without a digest in its name it may be a file of the person's. */
export async function abandonado(nome: string): Promise<boolean> {
  const pid = /[0-9a-f]{20,40}(?:-[a-z]+)?\.(\d+)-\d+\.parcial\.\w+$/.exec(nome)?.[1];
  return pid !== undefined && !(await vive({ pid: Number(pid), inicio: null }));
}
