// The packages in the references folder: how their folders are named, and how they are listed and opened.

import { readdir, readFile, realpath, stat } from 'node:fs/promises';
import { dirname, join, parse } from 'node:path';
import type { PacoteDeReferencia, ReferenciaListada } from '../../../../comum/api.ts';
import { numero } from '../../../../comum/numeros.ts';
import { ehRegistro, escrito, registro } from '../../../../comum/registro.ts';
import { pastaReferencias } from '../../sistema/pastas.ts';
import { ARQUIVOS } from './contrato.ts';

/** The name of a film's package folder, which is also its id. The digest tells films of one name apart. */
export function nomeDoPacote(arquivo: string, sha256: string): string {
  const nome = parse(arquivo)
    .name.normalize('NFC')
    .replace(/[^\p{L}\p{N}._-]+/gu, '-')
    .replace(/\.{2,}/g, '.')
    .replace(/^[.-]+/, '')
    .slice(0, 60)
    // The cut may leave half of a letter that takes two code units.
    .replace(/\p{Cs}$/u, '');
  return `${nome || 'referencia'}-${sha256.slice(0, 8)}`;
}

/** No text that passes can name anything outside the references folder. */
export function ehIdDePacote(id: string): boolean {
  return /^[\p{L}\p{N}._-]+$/u.test(id) && !id.includes('..');
}

/** The real path of a file that lies in a package's folder; null for any other path, and for a link that leads out. */
export async function arquivoDePacote(caminho: string): Promise<string | null> {
  try {
    const [real, base] = await Promise.all([realpath(caminho), realpath(pastaReferencias())]);
    return dirname(dirname(real)) === base && (await stat(real)).isFile() ? real : null;
  } catch {
    // What doesn't exist is in no package.
    return null;
  }
}

/** Newest first. A folder without a readable recipe is left out. */
export async function listarPacotes(): Promise<ReferenciaListada[]> {
  // The folder comes into being with the first package.
  const ids = await readdir(pastaReferencias()).catch(() => []);
  const pacotes: ReferenciaListada[] = [];
  for (const id of ids) {
    const pacote = await resumirPacote(id);
    if (pacote) pacotes.push(pacote);
  }
  return pacotes.sort((a, b) => b.quando - a.quando);
}

/** Null when the id names no package, or one whose files can't be read. */
export async function abrirPacote(id: string): Promise<PacoteDeReferencia | null> {
  if (!ehIdDePacote(id)) return null;
  const pasta = join(pastaReferencias(), id);
  const ler = (nome: string) => readFile(join(pasta, nome), 'utf8');
  try {
    const receita = JSON.parse(await ler(ARQUIVOS.recipe));
    return {
      id,
      pasta,
      receita,
      relatorio: await ler(ARQUIVOS.report),
      prompt: await ler(ARQUIVOS.recreation_prompt),
    };
  } catch {
    return null;
  }
}

/** The unchecked recipe of a package folder; undefined when there is none that can be read. */
export async function lerReceita(pasta: string): Promise<unknown> {
  try {
    return JSON.parse(await readFile(join(pasta, ARQUIVOS.recipe), 'utf8'));
  } catch {
    return undefined;
  }
}

async function resumirPacote(id: string): Promise<ReferenciaListada | null> {
  const pasta = join(pastaReferencias(), id);
  const { reference, reusable_rules: regras, findings: achados } = registro(await lerReceita(pasta));
  const dados = await stat(join(pasta, ARQUIVOS.recipe)).catch(() => null);
  if (!dados || !ehRegistro(reference) || !Array.isArray(regras) || !Array.isArray(achados)) return null;
  return {
    id,
    nome: escrito(reference.media_name) || id,
    duracao: numero(reference.duration_s),
    regras: regras.length,
    achados: achados.length,
    quando: dados.mtimeMs,
  };
}
