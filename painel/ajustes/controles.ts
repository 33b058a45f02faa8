// The controls of the settings dialog. Each writes its own setting and no other, and then shows what is
// stored: after a refusal, that is the old value.

import type { Config } from '../../comum/api.ts';
import { aviso } from '../app/aviso.ts';
import { salvarConfig } from '../app/motor.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';

export type Opcao = readonly [valor: string | number, nome: string];

type Ajuste = {
  /** Puts the stored value into the control. */
  mostrar: () => void;
  /** What the control holds now, as a change of the settings. */
  ler: () => Config;
  aoGravar?: (() => unknown) | undefined;
  /** The toast of a failed write, for a control whose value may be the cause. */
  falha?: string;
};

type Lista = {
  opcoes: readonly Opcao[];
  guardado: () => unknown;
  mudanca: (valor: string) => Config;
  aoGravar?: () => unknown;
  /** Hears of every value that the list comes to show, stored or not. */
  aoMostrar?: (valor: string) => void;
};

export function ligarAjuste(controle: HTMLElement, { mostrar, ler, aoGravar, falha }: Ajuste): void {
  let toques = 0;
  controle.addEventListener('input', () => toques++);
  controle.addEventListener('change', async () => {
    const toque = ++toques;
    const gravou = await gravar(ler(), falha);
    // What the person has chosen or typed since stays.
    if (toque === toques) mostrar();
    if (gravou) await aoGravar?.();
  });
  mostrar();
}

export function lista({ id, ...resto }: Lista & { id: string }): HTMLSelectElement {
  const escolha = el('select', { id, class: 'escolha' });
  preencher(escolha, resto);
  return escolha;
}

/** A stored value that is no option (a file edited by hand, an unplugged microphone) is listed as it is. */
export function preencher(
  escolha: HTMLSelectElement,
  { opcoes, guardado, mudanca, aoGravar, aoMostrar }: Lista,
): void {
  escolha.append(...opcoes.map(opcao));
  escolha.addEventListener('change', () => aoMostrar?.(escolha.value));
  ligarAjuste(escolha, {
    mostrar() {
      const valor = String(guardado());
      if (![...escolha.options].some(({ value }) => value === valor)) escolha.append(opcao([valor, valor]));
      escolha.value = valor;
      aoMostrar?.(valor);
    },
    ler: () => mudanca(escolha.value),
    aoGravar,
  });
}

export function botao(id: string, rotulo: string, acao: () => unknown): HTMLButtonElement {
  return el('button', { id, class: 'botao', onclick: () => void acao() }, rotulo);
}

async function gravar(
  mudanca: Config,
  falha = T('não consegui gravar a configuração — tente de novo'),
): Promise<boolean> {
  try {
    await salvarConfig(mudanca);
    return true;
  } catch {
    aviso(falha, 'erro');
    return false;
  }
}

function opcao([value, nome]: Opcao): HTMLOptionElement {
  return el('option', { value }, nome);
}
