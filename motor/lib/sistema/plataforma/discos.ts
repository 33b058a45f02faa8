// The external disks of the machine. One that has lost its network, is asleep or waits for the person's
// consent, for which macOS asks at the first look, answers late or never.

import { caminhosDe, type Entrada, MAQUINA, type Maquina } from './maquina.ts';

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

/** A sleeping disk takes some ten seconds to wake up. */
const ATE_ACORDAR = 15_000;

/** What a disk is being asked, until it has answered, in time or not. */
type Pergunta = { desde: number; resposta: Promise<true> };
const perguntas = new Map<string, Pergunta>();

/**
 * Whether the disk of this path answers. To be asked before anything there is touched: each call to a silent disk
 * keeps one of the threads with which Node reads files, and with the last of them the engine stands still. All share
 * one question, which keeps one, and `espera` counts from its start.
 */
export async function discoResponde(
  caminho: string,
  { espera = ATE_ACORDAR, maquina = MAQUINA } = {},
): Promise<boolean> {
  const disco = discoDe(caminho, maquina);
  if (disco === null) return true;
  const { desde, resposta } = perguntas.get(disco) ?? perguntar(disco, maquina);
  const resta = desde + espera - Date.now();
  if (resta <= 0) return false;
  let relogio: NodeJS.Timeout | undefined;
  const desistencia = new Promise<false>((resolver) => {
    relogio = setTimeout(resolver, resta, false);
  });
  return Promise.race([resposta, desistencia]).finally(() => clearTimeout(relogio));
}

function perguntar(disco: string, maquina: Maquina): Pergunta {
  const respondeu = (): true => {
    perguntas.delete(disco);
    return true;
  };
  // A disk that isn't there answers too.
  const pergunta = { desde: Date.now(), resposta: maquina.tocar(disco).then(respondeu, respondeu) };
  perguntas.set(disco, pergunta);
  return pergunta;
}

/** Whether a disk may be keeping a thread of this process, which then can't end by itself. */
export const presoPorDisco = (): boolean => perguntas.size > 0;

/** The external disk that holds the path, as `discos` names it. */
function discoDe(caminho: string, maquina: Maquina): string | null {
  if (maquina.sistema === 'win32') {
    const { root } = caminhosDe(maquina).parse(caminho);
    return /^(c:.*|)$/i.test(root) ? null : root;
  }
  const [, montagem, nome] = caminho.split('/');
  return nome && `/${montagem}` === montagemDe(maquina) ? `/${montagem}/${nome}` : null;
}

function montagemDe({ sistema }: Maquina): string {
  return sistema === 'darwin' ? '/Volumes' : '/media';
}

async function possiveisDiscos(maquina: Maquina): Promise<Disco[]> {
  if (maquina.sistema === 'win32') {
    // C is the system's disk, reached through the person's own folders.
    return [...'DEFGHIJKLMNOPQRSTUVWXYZ'].map((letra) => ({
      nome: `Disco ${letra}:`,
      caminho: `${letra}:\\`,
    }));
  }
  const montagem = montagemDe(maquina);
  const entradas = await maquina.listar(montagem).catch(() => []);
  return entradas
    .filter((entrada) => maquina.sistema !== 'darwin' || ehVolume(entrada))
    .map(({ name }) => ({ nome: name, caminho: `${montagem}/${name}` }));
}

/** The disk that macOS runs from stands there too, as a link to the root of everything. */
function ehVolume(entrada: Entrada): boolean {
  return !entrada.name.startsWith('.') && !entrada.isSymbolicLink();
}
