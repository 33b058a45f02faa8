// The readings on disk, by the content that was heard. They hold what whisper heard, never what was
// corrected: a correction taught today also reaches what was heard last year.

import { createHash } from 'node:crypto';
import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PalavraFalada, TrechoFalado } from '../../../../comum/api.ts';
import { registro } from '../../../../comum/registro.ts';
import { gravarAtomico } from '../../sistema/gravar.ts';
import { enquantoIgual } from '../../sistema/lembrar.ts';
import type { Aprendizado, Confianca } from '../aprendizado.ts';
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
  /** The terms that the prompt held. */
  termos?: string[];
  /** What made it worse, so that it isn't tried again. */
  piorou?: string;
};

export type Registro = {
  v: number;
  arquivo: string;
  /** The one heard, when it was left to whisper. */
  idioma: string;
  pedido: string;
  /**
   * How sure whisper was of the language, from 0 to 1. Missing where the person or the film has told it, and in earlier
   * readings.
   */
  certezaDoIdioma?: number | undefined;
  /** The language wasn't found in this sound: it is that of the film for which it was heard. */
  idiomaDoFilme?: true | undefined;
  /** What whisper had taken it for, and what `certezaDoIdioma` is about then; missing where it wasn't asked. */
  idiomaAchado?: string | undefined;
  modelo: string;
  /** Where the file holds speech, heard as words or not. */
  comVoz?: TrechoFalado[];
  cru: Leitura;
  guiada: LeituraGuiada | null;
};

export const VERSAO = 7;

/**
 * Earlier readings, from this format on, lack words and have worse times. They are shown and searched until somebody has the
 * file heard again, which takes minutes for a long film.
 */
const MAIS_ANTIGA = 4;

export function ehAtual({ v }: Registro): boolean {
  return v >= VERSAO;
}

/** By content, language and model asked for, and the words said before, if any. */
export function nomeDaLeitura(
  hash: string,
  { idioma, modelo, prompt }: Pick<Pedido, 'idioma' | 'prompt'> & { modelo: string },
): string {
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
  return typeof v === 'number' && v >= MAIS_ANTIGA && Array.isArray(registro(cru).palavras);
}

/** One in a film's language is kept for that language too: the same take may stand in a film of another one. */
export async function guardarLeitura(hash: string, pedido: Pedido, lida: Registro): Promise<void> {
  const idiomas = [pedido.idioma, ...(lida.idiomaDoFilme ? [lida.idioma] : [])];
  for (const idioma of idiomas)
    await gravarAtomico(
      join(pastaDeLeituras(), nomeDaLeitura(hash, { ...pedido, idioma })),
      JSON.stringify(lida),
    );
}

/** The best reading of the content in the language and by the model asked for. Who leaves them open takes any. */
export function leituraQueServe(hash: string, pedido: Pedido): Promise<Registro | null> {
  return melhorLeitura(hash, pedido, (lida) => responde(lida, pedido));
}

/**
 * For showing and searching what is known, not for an answer to a request to hear: the one asked for, else any
 * of the same content.
 */
export async function acharLeitura(arquivo: string, pedido: Pedido): Promise<Registro | null> {
  // Without any, there is no reason to read the whole file.
  return (await haLeituras()) ? melhorLeitura(await hashDoConteudo(arquivo), pedido) : null;
}

/** All that is kept of the content. */
export async function leiturasDe(hash: string): Promise<Registro[]> {
  const lidas = await Promise.all((await nomesDe(hash)).map(lerLeitura));
  return lidas.filter((lida) => lida !== null);
}

/** One of today's format goes before the others, and then the one that the request names. */
async function melhorLeitura(
  hash: string,
  pedido: Pedido,
  serve: (lida: Registro) => boolean = () => true,
): Promise<Registro | null> {
  const exata = nomeDaLeitura(hash, pedido);
  let melhor: { lida: Registro; nota: number } | null = null;
  for (const nome of [exata, ...(await nomesDe(hash)).filter((outro) => outro !== exata)]) {
    const lida = await lerLeitura(nome);
    if (!lida || !serve(lida)) continue;
    const nota = (ehAtual(lida) ? 2 : 0) + (responde(lida, pedido) ? 1 : 0);
    if (!melhor || nota > melhor.nota) melhor = { lida, nota };
    if (nota === 3) break;
  }
  return melhor && maisSegura(melhor.lida, hash, pedido);
}

/**
 * Who leaves the language open gets the reading of which whisper was surest: it may have guessed wrongly, and the person named
 * the right one later. Other models are sure of other things.
 */
export async function maisSegura(lida: Registro, hash: string, pedido: Pedido): Promise<Registro> {
  if (pedido.idioma !== 'auto' || lida.idiomaDoFilme) return lida;
  const doModelo = nomeDaLeitura('', { ...pedido, idioma: '', modelo: lida.modelo }).slice(1);
  const nomes = (await nomesDe(hash)).filter((nome) => nome.endsWith(doModelo));
  const outras = (await Promise.all(nomes.map(lerLeitura))).filter((outra) => outra !== null);
  return outras
    .filter((outra) => ehAtual(outra) === ehAtual(lida))
    .reduce((melhor, outra) => (outra.cru.media > melhor.cru.media ? outra : melhor), lida);
}

function responde({ idioma, modelo }: Registro, pedido: Pedido): boolean {
  return (
    (pedido.qualquerModelo || modelo === pedido.modelo) &&
    (pedido.idioma === 'auto' || idioma === pedido.idioma)
  );
}

async function nomesDe(hash: string): Promise<readonly string[]> {
  return (await nomesPorHash(pastaDeLeituras())).get(hash) ?? [];
}

/** The guided hearing, unless a term that guided it was forgotten since: it would still stand in the text. */
export function guiadaDe({ guiada }: Registro, { lexico }: Aprendizado): LeituraGuiada | null {
  const termos = guiada?.termos ?? guiada?.prompt?.slice(0, -1).split(', ') ?? [];
  return termos.every((termo) => lexico.has(termo)) ? guiada : null;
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
