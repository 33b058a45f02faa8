// The project on this machine: the shared record with the engine's own ids, read from and written to disk.

import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import {
  criarNormalizador,
  type Projeto,
  problemasDoProjeto,
  VERSAO,
  versaoFutura,
} from '../../../comum/projeto.ts';
import { ehRegistro } from '../../../comum/registro.ts';
import { MOVIMENTOS, TRANSICOES } from '../clipe/filtros/tabelas.ts';
import { gravarAtomico } from '../sistema/gravar.ts';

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

/** Refuses what it can't open whole, and changes nothing on disk. */
export async function carregar(arquivo: string): Promise<Projeto> {
  const bruto: unknown = JSON.parse(await readFile(arquivo, 'utf8'));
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

/** Gives the path back. The text is made at the call: later changes to the record don't reach the file. */
export async function salvar(projeto: unknown, arquivo: string): Promise<string> {
  return gravarAtomico(arquivo, JSON.stringify(normalizar(projeto), null, 2));
}

let contador = 0;

/** Unique within this process; the clock keeps it apart from what other processes wrote. */
function novoId(prefixo: string): string {
  contador += 1;
  return `${prefixo}${contador}_${Date.now() % 100000}`;
}
