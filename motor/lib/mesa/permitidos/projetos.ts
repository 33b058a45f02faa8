// The media that the person's projects name, and the projects that they opened from the system, wherever
// they lie.

import { readdir, readFile, stat } from 'node:fs/promises';
import { dirname, isAbsolute, join } from 'node:path';
import { criarFila } from '../../../../comum/fila.ts';
import { RE_MIDIA } from '../../../../comum/midia.ts';
import { ARQUIVO_DE_PROJETO } from '../../../../comum/nomes.ts';
import { pastaProjetos } from '../../sistema/pastas.ts';
import { textoDe } from '../../sistema/texto-de-arquivo.ts';
import { projetosDeFora } from '../projetos-de-fora.ts';
import { pastaDeRascunhos } from '../rascunhos.ts';
import { registrarNavegada } from './navegadas.ts';

const PROFUNDIDADE = 12;

const citados = new Set<string>();
/** Modification time at the last scan. */
const lidos = new Map<string, number>();

export function citadoEmProjeto(caminho: string): boolean {
  return citados.has(caminho);
}

/** Remembers every media path in a project, or in any other value. */
export function registrarProjeto(valor: unknown): void {
  for (const midia of midiasCitadas(valor)) citados.add(midia);
}

/** The absolute paths of media that a project, or any other value, names. */
export function midiasCitadas(valor: unknown, profundidade = 0): string[] {
  if (typeof valor === 'string') return isAbsolute(valor) && RE_MIDIA.test(valor) ? [valor] : [];
  if (typeof valor !== 'object' || valor === null || profundidade >= PROFUNDIDADE) return [];
  return Object.values(valor).flatMap((parte) => midiasCitadas(parte, profundidade + 1));
}

/** The file passes at once. Its folder counts as browsed, which a disk root, the home or a hidden one never does. */
export async function liberarProjeto(arquivo: unknown): Promise<void> {
  if (typeof arquivo !== 'string' || !isAbsolute(arquivo) || !ARQUIVO_DE_PROJETO.test(arquivo)) return;
  citados.add(arquivo);
  await registrarNavegada(dirname(arquivo));
}

type Interprete = (texto: string) => unknown;

const naFila = criarFila();
let proxima: Promise<void> | null = null;

/**
 * Learns what the saved projects and the drafts name. Whoever asks during a scan waits for the next one: the running
 * scan may have passed a project that was saved since, and has marked files that it is still reading.
 */
export function varrerProjetosSalvos(): Promise<void> {
  proxima ??= naFila(() => {
    proxima = null;
    return varrer();
  });
  return proxima;
}

async function varrer(): Promise<void> {
  await Promise.all([
    varrerPasta(pastaProjetos(), '.qbrn.json', JSON.parse),
    varrerPasta(pastaDeRascunhos(), '.json', (texto) => JSON.parse(JSON.parse(texto).texto)),
    ...(await projetosDeFora()).map((arquivo) => {
      citados.add(arquivo);
      return ler(arquivo, JSON.parse);
    }),
  ]);
}

async function varrerPasta(pasta: string, final: string, interpretar: Interprete): Promise<void> {
  const nomes = await readdir(pasta).catch(() => []);
  await Promise.all(
    nomes.filter((nome) => nome.endsWith(final)).map((nome) => ler(join(pasta, nome), interpretar)),
  );
}

async function ler(arquivo: string, interpretar: Interprete): Promise<void> {
  try {
    const dados = await stat(arquivo);
    if (!dados.isFile() || lidos.get(arquivo) === dados.mtimeMs) return;
    lidos.set(arquivo, dados.mtimeMs);
    registrarProjeto(interpretar(textoDe(await readFile(arquivo))));
  } catch {
    // A damaged project names nothing; it is looked at again when it changes.
  }
}
