// The project on this machine: the shared record with the engine's own ids, read from and written to disk.

import { createHash } from 'node:crypto';
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { codigoDoErro } from '../../../comum/erros.ts';
import {
  criarNormalizador,
  type Projeto,
  problemasDoProjeto,
  VERSAO,
  versaoFutura,
} from '../../../comum/projeto.ts';
import { ehRegistro } from '../../../comum/registro.ts';
import { MOVIMENTOS, TRANSICOES } from '../clipe/filtros/tabelas.ts';
import { gravarAtomico, gravarComTrava } from '../sistema/gravar.ts';
import { textoDe } from '../sistema/texto-de-arquivo.ts';

export * from '../../../comum/projeto.ts';
export { gravarAtomico };

export const { normalizar, novaTrilha } = criarNormalizador(novoId);

/** The strict check, for whoever renders a project written by hand: see `problemasDoProjeto`. */
export function validarBruto(bruto?: unknown): string[] {
  return problemasDoProjeto(bruto, {
    transicoes: Object.keys(TRANSICOES),
    movimentos: Object.keys(MOVIMENTOS),
  });
}

/** The file holds what this version would lose by opening it. */
export class ProjetoMaisNovo extends Error {}

/** The file is no longer as its writer read it. Nothing was written: read it again, and decide anew. */
export class ProjetoMudou extends Error {}

/** Refuses what it can't open whole, and changes nothing on disk. */
export async function carregar(arquivo: string): Promise<Projeto> {
  return (await carregarComVersao(arquivo)).projeto;
}

/** `versao` stands for the very bytes that were read, and is what `salvarSobre` takes. */
export async function carregarComVersao(arquivo: string): Promise<{ projeto: Projeto; versao: string }> {
  const conteudo = await readFile(arquivo);
  return { projeto: interpretar(textoDe(conteudo), arquivo), versao: versaoDe(conteudo) };
}

/**
 * Replaces whatever the file holds, and gives the path back. The text is made at the call: later changes to
 * the record don't reach the file.
 */
export async function salvar(projeto: unknown, arquivo: string): Promise<string> {
  const conteudo = emBytes(projeto);
  await gravarComTrava(arquivo, () => conteudo);
  return arquivo;
}

/**
 * Saves only while the file still has this version, or with null while there is no file; fails with
 * `ProjetoMudou` otherwise. Gives the new version.
 */
export async function salvarSobre(projeto: unknown, arquivo: string, versao: string | null): Promise<string> {
  return gravarSobre(emBytes(projeto), arquivo, versao);
}

/** As `salvarSobre`, for bytes that must reach the file as they are. */
export async function gravarSobre(conteudo: Buffer, arquivo: string, versao: string | null): Promise<string> {
  // The comparison comes last, which also catches nearly every write of a program that knows no lock.
  await gravarComTrava(arquivo, () => conteudo, { conferir: () => exigirVersao(arquivo, versao) });
  return versaoDe(conteudo);
}

/** Made from the content: some disks keep a file's time to two seconds, and sync clients set it back. */
export function versaoDe(conteudo: Buffer): string {
  return createHash('sha1').update(conteudo).digest('hex');
}

/** The project that the text of this file holds. Refuses what it can't open whole. */
export function interpretar(texto: string, arquivo: string): Projeto {
  const bruto: unknown = JSON.parse(texto);
  const nome = basename(arquivo);
  // Opened as an empty project, the next save would replace the person's list or text by it.
  if (!ehRegistro(bruto)) throw new Error(`"${nome}" não é um projeto do Quobrin. Nada foi alterado.`);
  const versao = versaoFutura(bruto);
  if (versao)
    throw new ProjetoMaisNovo(
      `o projeto "${nome}" foi salvo por uma versão mais nova do Quobrin (formato ${versao}; esta versão lê até o ${VERSAO}). Atualize o Quobrin para abri-lo — abrir aqui apagaria o que esta versão não conhece. Nada foi alterado.`,
    );
  return normalizar(bruto);
}

function emBytes(projeto: unknown): Buffer {
  return Buffer.from(JSON.stringify(normalizar(projeto), null, 2));
}

async function exigirVersao(arquivo: string, versao: string | null): Promise<void> {
  if ((await versaoNoDisco(arquivo)) === versao) return;
  throw new ProjetoMudou(
    `o projeto "${basename(arquivo)}" foi mudado por outro programa desde que foi lido. Nada foi salvo.`,
  );
}

async function versaoNoDisco(arquivo: string): Promise<string | null> {
  try {
    // Reading a named pipe would never end.
    return (await stat(arquivo)).isFile() ? versaoDe(await readFile(arquivo)) : null;
  } catch (erro) {
    if (codigoDoErro(erro) === 'ENOENT') return null;
    throw erro;
  }
}

let contador = 0;

/** Unique within this process; the clock keeps it apart from what other processes wrote. */
function novoId(prefixo: string): string {
  contador += 1;
  return `${prefixo}${contador}_${Date.now() % 100000}`;
}
