// Everything that a person can ask for by name. Buttons, tools, tabs, menus and keys find their action
// here, so that each door does the same thing; a control that no row names is disabled.

import { mostrarEditor } from './cobertura.ts';
import type { IdDeFuncao, PalavrasDaFuncao } from './funcoes/palavras.ts';

/** A control: a desktop-menu command, a button of the bars, a context-menu item, a tab, a tool. */
export type Gancho = `${'menu:' | 'topo:' | 'ctx:' | 'aba:esq-' | 'aba:dir-' | 'f-'}${string}`;

export type Operacao = { liga: readonly Gancho[]; executar: () => unknown };

export type Funcao = PalavrasDaFuncao & Operacao;

let funcoes: readonly Funcao[] = [];

/** Once, at start-up. The rows are in `partida/funcoes.ts`, above everything that they call. */
export function definirFuncoes(linhas: readonly Funcao[]): void {
  funcoes = linhas;
}

export function todasAsFuncoes(): readonly Funcao[] {
  return funcoes;
}

/** What the row with this id does, when there is one. */
export function acaoDe(id: IdDeFuncao): Funcao['executar'] | undefined {
  return funcoes.find((funcao) => funcao.id === id)?.executar;
}

/** For a row that is asked for by its name, from wherever the person is: what it does must be seen. */
export function executarAVista({ executar }: Funcao): unknown {
  mostrarEditor();
  return executar();
}

/** The row that names this control or menu command, when there is one. */
export function funcaoLigadaA(gancho: Gancho): Funcao | undefined {
  return funcoes.find(({ liga }) => liga.includes(gancho));
}

/** Makes a click run the row that names the control. */
export function ligarControle(botao: HTMLButtonElement, gancho: Gancho): void {
  const funcao = exigirFuncao(botao, gancho);
  if (funcao) botao.addEventListener('click', () => executarAVista(funcao));
}

/** Disables a control that no row names. */
export function exigirFuncao(botao: HTMLButtonElement, gancho: Gancho): Funcao | undefined {
  const funcao = funcaoLigadaA(gancho);
  if (!funcao) botao.disabled = true;
  return funcao;
}
