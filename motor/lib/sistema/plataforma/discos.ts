// The external disks of the machine. One that has lost its network, is asleep or waits for the person's
// consent, for which macOS asks at the first look, answers late or never.

import { type Entrada, MAQUINA, type Maquina } from './maquina.ts';

export type Disco = { nome: string; caminho: string };

/** How long a disk may take to show what it holds, in milliseconds. */
const ESPERA = 1500;

/** The disks whose answer is overdue. They aren't asked again: a process waits for each. */
const calados = new Set<string>();

/**
 * The disks that can be listed: a card reader without a card has a letter and can't. `aoTardar` hears of
 * those that turn out to be listable only later.
 */
export async function discos(
  maquina: Maquina = MAQUINA,
  aoTardar: (disco: Disco) => void = () => {},
): Promise<Disco[]> {
  const perguntados = (await possiveisDiscos(maquina)).filter(({ caminho }) => !calados.has(caminho));
  if (perguntados.length === 0) return [];
  const respostas = new Map<Disco, boolean>();
  let tarde = false;
  const anotar = (i: number, listavel: boolean): void => {
    const disco = perguntados[i]!;
    respostas.set(disco, listavel);
    calados.delete(disco.caminho);
    if (tarde && listavel) aoTardar(disco);
  };
  const caminhos = perguntados.map(({ caminho }) => caminho);
  await maquina.espreitar(caminhos, anotar, ESPERA);
  tarde = true;
  for (const disco of perguntados) if (!respostas.has(disco)) calados.add(disco.caminho);
  return perguntados.filter((disco) => respostas.get(disco));
}

async function possiveisDiscos(maquina: Maquina): Promise<Disco[]> {
  if (maquina.sistema === 'win32') {
    // C is the system's disk, reached through the person's own folders.
    return [...'DEFGHIJKLMNOPQRSTUVWXYZ'].map((letra) => ({
      nome: `Disco ${letra}:`,
      caminho: `${letra}:\\`,
    }));
  }
  const montagem = maquina.sistema === 'darwin' ? '/Volumes' : '/media';
  const entradas = await maquina.listar(montagem).catch(() => []);
  return entradas
    .filter((entrada) => maquina.sistema !== 'darwin' || ehVolume(entrada))
    .map(({ name }) => ({ nome: name, caminho: `${montagem}/${name}` }));
}

/** The disk that macOS runs from stands there too, as a link to the root of everything. */
function ehVolume(entrada: Entrada): boolean {
  return !entrada.name.startsWith('.') && !entrada.isSymbolicLink();
}
