// The colour tables (LUTs) that a clip can wear: those shipped with the program and the person's own.
// Nothing is remembered between calls, so a file dropped into a folder is there at the next look.

import type { Stats } from 'node:fs';
import { readdir, readFile, realpath, rm, stat } from 'node:fs/promises';
import { basename, dirname, extname, isAbsolute, join, sep } from 'node:path';
import type { Lut } from '../../../comum/api.ts';
import { criarFila } from '../../../comum/fila.ts';
import { semDispositivo } from '../../../comum/nomes.ts';
import { gravarNovo } from '../sistema/gravar-novo.ts';
import { pastaDados, recursos } from '../sistema/plataforma.ts';
import { ehCube, validarCube } from './luts/cube.ts';
import { validarHald } from './luts/hald.ts';

export { informacoes, paraTextura, type Textura, tabelaParaFiltro, validarCube } from './luts/cube.ts';
export { validarHald } from './luts/hald.ts';

export type { Lut };
export type ArquivoDeLut = Pick<Lut, 'caminho' | 'hald'>;

export const SUPORTADAS = ['.cube', '.3dl', '.csp', '.dat', '.m3d', '.png'];

/** In megabytes. The largest tables that colour programs write, of 129 points a side, have some 80. */
const TETO = 128;

// Each probe of an image is a program of its own.
const SONDAGENS_JUNTAS = 4;

/** Two imports of one file at once would not see that they hold the same. */
const umaPorVez = criarFila();

/** The person's folder; the first import creates it. */
export function dir(): string {
  return join(pastaDados(), 'luts');
}

/** By category and name. With one id in both folders, the person's file counts. */
export function listar(): Promise<Lut[]> {
  return procurar(() => true);
}

/** What lies in the person's folder, without a look into the files: a picture among them may be no table. */
export function daPessoa(): Promise<Lut[]> {
  return percorrer(dir());
}

/** A LUT by id or name, or a file of any folder by its absolute path. */
export async function resolver(lut: string): Promise<Lut | ArquivoDeLut | null> {
  if (!lut) return null;
  if (isAbsolute(lut) && podeSerLut(lut, await dadosDe(lut))) return { caminho: lut, hald: ehPng(lut) };
  const [achada] = await procurar(({ id, nome }) => id === lut || nome === lut);
  return achada ?? null;
}

/**
 * Copies the file to the top of the person's folder. Another table of its name stays, since clips wear it by that
 * name: the new one gets a number.
 */
export async function importar(arquivo: string): Promise<{ id: string; nome: string; caminho: string }> {
  const dados = await dadosDe(arquivo);
  if (!dados?.isFile()) throw new Error('arquivo não existe');
  if (!ehLut(arquivo)) throw new Error('use .cube, .3dl ou Hald CLUT em .png');
  if (!podeSerLut(arquivo, dados))
    throw new Error(`a LUT "${basename(arquivo)}" passa de ${TETO} MB — reexporte-a com menos pontos.`);
  const problema = await conferir(arquivo);
  if (problema) throw new Error(problema);
  const lugar = join(dir(), semDispositivo(basename(arquivo)));
  const caminho = await umaPorVez(async () =>
    gravarNovo(lugar, await readFile(arquivo), { semRepetir: true }),
  );
  const nome = basename(caminho);
  return { id: `lut:${nome}`, nome: basename(nome, extname(nome)), caminho };
}

/** Only what lies in the person's folder can go, also when a link leads elsewhere. */
export async function remover(lut: string): Promise<true> {
  const achada = await resolver(lut);
  if (!achada || !(await ehDaPessoa(achada.caminho)))
    throw new Error('só dá para apagar LUT importada por você');
  await rm(achada.caminho, { force: true });
  return true;
}

async function ehDaPessoa(caminho: string): Promise<boolean> {
  const [pasta, minha] = await Promise.all(
    [dirname(caminho), dir()].map((lugar) => realpath(lugar).catch(() => null)),
  );
  return Boolean(pasta && minha) && `${pasta}${sep}`.startsWith(`${minha}${sep}`);
}

/** Null when FFmpeg can use the file, else the sentence of the problem; only two types can be checked. */
export async function conferir(arquivo: string): Promise<string | null> {
  if (ehPng(arquivo)) return validarHald(arquivo);
  return ehCube(arquivo) ? validarCube(arquivo) : null;
}

async function procurar(serve: (lut: Lut) => boolean): Promise<Lut[]> {
  const pastas = await Promise.all([percorrer(recursos('luts')), percorrer(dir())]);
  const usaveis = await semOutrasImagens(pastas.flat().filter(serve));
  const porId = new Map(usaveis.map((lut) => [lut.id, lut]));
  const { compare } = new Intl.Collator('pt-BR');
  return [...porId.values()].sort((a, b) => compare(a.categoria + a.nome, b.categoria + b.nome));
}

/** Links to folders are followed, but never back into a folder that is being walked. */
async function percorrer(pasta: string, categoria = '', acima: readonly string[] = []): Promise<Lut[]> {
  const real = await realpath(pasta).catch(() => null);
  if (!real || acima.includes(real)) return [];
  const nomes = await readdir(real).catch(() => []);
  const achadas = await Promise.all(
    nomes.map(async (nome): Promise<Lut[]> => {
      const caminho = join(pasta, nome);
      const dados = await dadosDe(caminho);
      const dentro = categoria ? `${categoria}/${nome}` : nome;
      if (dados?.isDirectory()) return percorrer(caminho, dentro, [...acima, real]);
      if (!podeSerLut(nome, dados)) return [];
      const titulo = basename(nome, extname(nome)).replace(/[_-]+/g, ' ');
      return [{ id: `lut:${dentro}`, nome: titulo, categoria, caminho, hald: ehPng(nome) }];
    }),
  );
  return achadas.flat();
}

async function semOutrasImagens(luts: Lut[]): Promise<Lut[]> {
  const fila = luts.filter((lut) => lut.hald);
  const recusadas = new Set<Lut>();
  const sondar = async (): Promise<void> => {
    for (let lut = fila.pop(); lut; lut = fila.pop()) if (await validarHald(lut.caminho)) recusadas.add(lut);
  };
  await Promise.all(Array.from({ length: SONDAGENS_JUNTAS }, sondar));
  return luts.filter((lut) => !recusadas.has(lut));
}

function dadosDe(caminho: string): Promise<Stats | null> {
  return stat(caminho).catch(() => null);
}

/** A pipe or a disk under the name of a table would be read without end. */
function podeSerLut(nome: string, dados: Stats | null): boolean {
  return ehLut(nome) && dados?.isFile() === true && dados.size <= TETO * 1024 * 1024;
}

function ehLut(nome: string): boolean {
  return SUPORTADAS.includes(extname(nome).toLowerCase());
}

function ehPng(nome: string): boolean {
  return /\.png$/i.test(nome);
}
