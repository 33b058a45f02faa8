// Everything that a person can ask for by name. Buttons, tools, tabs, menus and keys find their action
// here, so that each door does the same thing; a control that no row names is disabled.

import { FUNCOES, type Funcao, type Gancho } from '../partida/funcoes.ts';

export * from '../partida/foco.ts';
export * from '../partida/funcoes.ts';

/** What the row with this id does, when there is one. */
export function acaoDe(id: string): Funcao['executar'] | undefined {
  return FUNCOES.find((funcao) => funcao.id === id)?.executar;
}

/** The row that names this control or menu command, when there is one. */
export function funcaoLigadaA(gancho: Gancho): Funcao | undefined {
  return FUNCOES.find(({ liga }) => liga.includes(gancho));
}

/** Makes a click run the row that names the control. */
export function ligarControle(botao: HTMLButtonElement, gancho: Gancho): void {
  const funcao = exigirFuncao(botao, gancho);
  if (funcao) botao.addEventListener('click', () => funcao.executar());
}

/** Disables a control that no row names. */
export function exigirFuncao(botao: HTMLButtonElement, gancho: Gancho): Funcao | undefined {
  const funcao = funcaoLigadaA(gancho);
  if (!funcao) botao.disabled = true;
  return funcao;
}
