// The readings on disk, by the content that was heard. They hold what whisper heard, never what was
// corrected: a correction taught today also reaches what was heard last year.

import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PalavraFalada, TrechoFalado } from '../../../../comum/api.ts';
import { registro } from '../../../../comum/registro.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { enquantoIgual } from '../../sistema/lembrar.ts';
import type { Confianca } from '../aprendizado.ts';
import { hashDoConteudo, pastaDeLeituras } from './hash.ts';
import type { Pedido } from './pedido.ts';

/** One hearing of the whole file. */
export type Leitura = {
  palavras: PalavraFalada[];
  /** Mean probability of whisper's tokens. */
  media: number;
  /** Words trimmed to the sound, and words dropped because nobody speaks there. */
  aparadas: number;
  descartadas: number;
  confianca: Confianca;
};

export type LeituraGuiada = Leitura & {
  /** Null when the guided hearing was worse: this is then the first one again. */
  prompt: string | null;
  /** What made it worse, so that it isn't tried again. */
  piorou?: string;
};

export type Registro = {
  v: number;
  arquivo: string;
  /** The one heard, when it was left to whisper. */
  idioma: string;
  pedido: string;
  modelo: string;
  /** Where the file holds speech, heard as words or not. */
  comVoz?: TrechoFalado[];
  cru: Leitura;
  guiada: LeituraGuiada | null;
};

/** Readings of earlier formats have times that were made by other rules. */
export const VERSAO = 4;

/** By content, language and model asked for, and the words said before, if any. */
export function nomeDaLeitura(hash: string, { idioma, modelo, prompt }: Pedido): string {
  const marca = prompt && `-p${createHash('sha1').update(prompt).digest('hex').slice(0, 8)}`;
  return `${hash}-${idioma}-${modelo}${marca}.json`;
}

/** Null for a file that is missing, broken or of an earlier format. */
export async function lerLeitura(nome: string): Promise<Registro | null> {
  try {
    const lido: unknown = JSON.parse(await readFile(join(pastaDeLeituras(), nome), 'utf8'));
    return ehLeitura(lido) ? lido : null;
  } catch {
    return null;
  }
}

function ehLeitura(valor: unknown): valor is Registro {
  const { v, cru } = registro(valor);
  return typeof v === 'number' && v >= VERSAO && Array.isArray(registro(cru).palavras);
}

export async function guardarLeitura(nome: string, leitura: Registro): Promise<void> {
  await gravarAtomico(join(pastaDeLeituras(), nome), JSON.stringify(leitura));
}

/** A reading of the content in the language and by the model asked for. Who leaves them open takes any. */
export function leituraQueServe(hash: string, pedido: Pedido): Promise<Registro | null> {
  return primeiraLeitura(
    hash,
    ({ idioma, modelo }) =>
      (pedido.qualquerModelo || modelo === pedido.modelo) &&
      (pedido.idioma === 'auto' || idioma === pedido.idioma),
  );
}

/**
 * For showing and searching what is known, not for an answer to a request to hear: the one asked for, else any
 * of the same content.
 */
export async function acharLeitura(arquivo: string, pedido: Pedido): Promise<Registro | null> {
  // Without any, there is no reason to read the whole file.
  if (!(await haLeituras())) return null;
  const hash = await hashDoConteudo(arquivo);
  return (
    (await lerLeitura(nomeDaLeitura(hash, pedido))) ??
    (await leituraQueServe(hash, pedido)) ??
    (await primeiraLeitura(hash, () => true))
  );
}

async function primeiraLeitura(hash: string, serve: (lida: Registro) => boolean): Promise<Registro | null> {
  for (const nome of (await nomesPorHash(pastaDeLeituras())).get(hash) ?? []) {
    const leitura = await lerLeitura(nome);
    if (leitura && serve(leitura)) return leitura;
  }
  return null;
}

export async function haLeituras(): Promise<boolean> {
  return (await nomesPorHash(pastaDeLeituras())).size > 0;
}

const nomesPorHash = enquantoIgual(async (pasta) => {
  const porHash = new Map<string, string[]>();
  const nomes = await readdir(pasta).catch(() => []);
  for (const nome of nomes.sort()) {
    const [, hash] = /^([0-9a-f]{20})-.*\.json$/.exec(nome) ?? [];
    if (hash) porHash.set(hash, [...(porHash.get(hash) ?? []), nome]);
  }
  return porHash;
}, new Map<string, string[]>());
