// A request for a project, on its way from a command line to the page's address. It is the name of a
// saved project or the path of a file.

import { resolve } from 'node:path';
import { ARQUIVO_DE_PROJETO } from '../comum/nomes.ts';

const OPCAO = '--projeto=';

/** Empty when there is none. */
export function projetoDoArgv(argv: readonly string[]): string {
  const opcao = argv.find((arg) => arg.startsWith(OPCAO));
  return opcao?.slice(OPCAO.length) ?? argv.find(ehArquivo) ?? '';
}

/** With a path made absolute: engine and running copy stand in other folders than whoever typed it. */
export function pedidoDe(argv: readonly string[], pasta: string): string {
  const pedido = projetoDoArgv(argv);
  return ehArquivo(pedido) ? resolve(pasta, pedido) : pedido;
}

export function ehArquivo(pedido: string): boolean {
  return ARQUIVO_DE_PROJETO.test(pedido);
}

/** The number, never "localhost": the page's drafts are kept under host and port. */
export function enderecoDoMotor(porta: number): string {
  return `http://127.0.0.1:${porta}`;
}

export function enderecoDaMesa(endereco: string, pedido: string): string {
  return `${endereco}/#modo=estudio${pedido && `&projeto=${encodeURIComponent(pedido)}`}`;
}
