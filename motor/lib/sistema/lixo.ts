// What a render writes besides its film. All of it is listed in a file of the temporary folder before it
// exists: a render that is killed, or loses its power, can't clean up, and may leave gigabytes of frames.
// The next render finds the list and does it. The unfinished films are listed in the data folder too: a
// render that an agent's program starts may have another temporary folder, and must see who writes which film.

import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { lstat, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import { criarFila } from '../../../comum/fila.ts';
import { type Dono, esteProcesso, vive } from './dono.ts';
import { gravarAtomico } from './gravar.ts';
import { pastaDados } from './plataforma.ts';

/** The temporary files and folders of one render. */
export type Lixo = {
  /**
   * A free path in the temporary folder, on the list before anything is written there. `nome` begins with
   * "qb-" or "quobrin-", or the next render would not touch what is left of it.
   */
  temporario(nome: string, ext?: string): Promise<string>;
  /** Puts any other path on the list, best before it exists, and gives it back. */
  registrar(caminho: string): Promise<string>;
  /**
   * The file in which a film is written until it is whole, still empty. It lies beside the film, so that one
   * rename puts it there, and is this render's alone, also in a folder that several computers share. The same at
   * each call.
   */
  parcialDe(filme: string): Promise<string>;
  /** Deletes everything that is on the list. Never fails. */
  esvaziar(): Promise<void>;
};

export function novoLixo(): Lixo {
  const meus = new Set<string>();
  const parciais = new Map<string, string>();
  const registrar = async (caminho: string): Promise<string> => {
    meus.add(caminho);
    listados.add(caminho);
    await atualizarLista();
    return caminho;
  };
  return {
    registrar,
    temporario: (nome, ext = '') => registrar(caminhoLivre(`${nome}-${process.pid}`, ext)),
    async parcialDe(filme) {
      // Listed only once it is ours: whatever is on the list gets deleted.
      const parcial = parciais.get(filme) ?? (await registrar(await criarParcial(filme)));
      parciais.set(filme, parcial);
      return parcial;
    },
    async esvaziar() {
      for (const caminho of meus) if (!listados.has(caminho)) meus.delete(caminho);
      if (!meus.size) return;
      // What resists, as a file that another program holds open, stays on the list.
      const feito = (caminho: string): void => {
        meus.delete(caminho);
        listados.delete(caminho);
      };
      await apagar(meus, feito, TENTATIVAS_DO_DONO);
      await atualizarLista();
    },
  };
}

/** Takes a path off every list: what lies there is the person's from now on, and no render deletes it. */
export async function poupar(caminho: string): Promise<void> {
  listados.delete(caminho);
  await atualizarLista();
}

async function criarParcial(filme: string): Promise<string> {
  for (;;) {
    // By chance alone it can't be called like a film of the person's, or another computer's unfinished one.
    const caminho = comFinal(filme, `.${randomBytes(4).toString('hex')}.parcial`);
    try {
      await writeFile(caminho, '', { flag: 'wx' });
      return caminho;
    } catch (erro) {
      if (codigoDoErro(erro) !== 'EEXIST') throw erro;
    }
  }
}

function comFinal(filme: string, final: string): string {
  return filme.replace(/(\.[^./\\]+)$/, `${final}$1`);
}

/** What the name of an unfinished film has before its extension. Those of earlier versions had no number. */
const FINAL = /(?:\.[0-9a-f]{8})?\.parcial(?=\.[^./\\]+$)/;

/** The film that an unfinished file is to become; null for any other file. */
export function filmeDoParcial(caminho: string): string | null {
  return FINAL.test(caminho) ? caminho.replace(FINAL, '') : null;
}

/** The name that the same unfinished file would have if it were to become `filme`. */
export function parcialComoDe(filme: string, parcial: string): string {
  return comFinal(filme, FINAL.exec(parcial)?.[0] ?? '');
}

/** Removes what renders left behind that no longer run. Never fails. */
export async function varrerRestos(): Promise<void> {
  const listas = await lerListas();
  // Another render may be writing the very film that a dead one left half done.
  const emUso = new Set(dosVivos(listas));
  for (const lista of listas) {
    if (lista.vivo) continue;
    const restos = new Set(lista.caminhos.filter((caminho) => ehNosso(caminho) && !emUso.has(caminho)));
    await apagar(restos, (caminho) => restos.delete(caminho));
    if (ehMinha(lista)) await atualizarLista();
    else if (!restos.size) await rm(lista.arquivo, { force: true }).catch(() => {});
  }
}

/** The unfinished films of a process that was just killed, for one that ends itself and has no time to wait. */
export function parciaisDoMorto(pid: number): string[] {
  try {
    const { caminhos }: { caminhos: string[] } = JSON.parse(readFileSync(listaEm(pastaDados(), pid), 'utf8'));
    return caminhos.filter(ehParcial);
  } catch {
    // It wrote no film.
    return [];
  }
}

/** The unfinished films of all renders that still run, in this process or another. */
export async function parciaisEmUso(): Promise<string[]> {
  return dosVivos(await lerListas()).filter(ehParcial);
}

const LISTA = /^quobrin-lixo-\d+\.json$/;

type Lista = { arquivo: string; vivo: boolean; caminhos: string[] };

async function lerListas(): Promise<Lista[]> {
  const lerPasta = async (pasta: string): Promise<(Lista | null)[]> => {
    const nomes = await readdir(pasta).catch(() => []);
    return Promise.all(nomes.filter((nome) => LISTA.test(nome)).map((nome) => lerLista(join(pasta, nome))));
  };
  const listas = await Promise.all([tmpdir(), pastaDados()].map(lerPasta));
  return listas.flat().filter((lista) => lista !== null);
}

function dosVivos(listas: readonly Lista[]): string[] {
  // This process's list on disk may lag behind what it holds.
  const alheias = listas.filter((lista) => lista.vivo && !ehMinha(lista));
  return [...listados, ...alheias.flatMap(({ caminhos }) => caminhos)];
}

function ehMinha({ arquivo }: Lista): boolean {
  return arquivo === listaEm(dirname(arquivo));
}

/** Null for what this account didn't write, or isn't whole. */
async function lerLista(arquivo: string): Promise<Lista | null> {
  try {
    // In a folder that accounts share, anybody could have us delete our own files.
    const { uid } = await lstat(arquivo);
    if (process.getuid && process.getuid() !== uid) return null;
    const { caminhos, ...dono }: Dono & { caminhos: unknown[] } = JSON.parse(await readFile(arquivo, 'utf8'));
    const textos = caminhos.filter((caminho) => typeof caminho === 'string');
    return { arquivo, vivo: await vive(dono), caminhos: textos };
  } catch {
    return null;
  }
}

/** Of the temporary folder only what bears our name, elsewhere only half a film. */
function ehNosso(caminho: string): boolean {
  if (resolve(caminho) !== caminho) return false;
  return ehTemporario(caminho) || ehParcial(caminho);
}

function ehParcial(caminho: string): boolean {
  return filmeDoParcial(caminho) !== null;
}

function ehTemporario(caminho: string): boolean {
  return dirname(caminho) === resolve(tmpdir()) && /^(?:qb|quobrin)-/.test(basename(caminho));
}

/** Each waits 100 ms longer: in all 9 s, in which a scanner lets go of the name that a finished film has had. */
const TENTATIVAS_DO_DONO = 13;

async function apagar(
  caminhos: Iterable<string>,
  feito: (caminho: string) => void,
  // Windows needs a moment to let go of the files of a program that was just ended.
  maxRetries = 5,
): Promise<void> {
  const tentar = async (caminho: string): Promise<void> => {
    await rm(caminho, { recursive: ehTemporario(caminho), force: true, maxRetries });
    feito(caminho);
  };
  await Promise.allSettled([...caminhos].map(tentar));
}

/** Of all renders in this process: they share its list. */
const listados = new Set<string>();

function caminhoLivre(nome: string, ext: string): string {
  const base = join(tmpdir(), nome);
  let livre = base + ext;
  for (let n = 2; listados.has(livre); n++) livre = `${base}-${n}${ext}`;
  return livre;
}

const listaEm = (pasta: string, pid = process.pid): string => join(pasta, `quobrin-lixo-${pid}.json`);

const naFila = criarFila();
let seguinte: Promise<void> | null = null;

/** Resolved once the list on disk holds what it holds now. One write serves all who ask before it begins. */
function atualizarLista(): Promise<void> {
  seguinte ??= naFila(async () => {
    seguinte = null;
    const todos = [...listados];
    await Promise.all([gravarLista(tmpdir(), todos), gravarLista(pastaDados(), todos.filter(ehParcial))]);
  });
  return seguinte;
}

async function gravarLista(pasta: string, caminhos: readonly string[]): Promise<void> {
  const lista = JSON.stringify({ ...(await esteProcesso()), caminhos });
  const escrita = caminhos.length
    ? gravarAtomico(listaEm(pasta), lista, { mode: 0o600 })
    : rm(listaEm(pasta), { force: true });
  // Without its list a render still cleans up after itself, unless it is killed.
  await escrita.catch(() => {});
}
