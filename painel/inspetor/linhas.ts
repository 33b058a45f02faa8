// The rows that the inspector's panels are built from. Labels and names are Portuguese and translated here.
// A row knows nothing of the project: it reports a change, and shows its old value again when the answer is false.

import type { Opcao } from '../../comum/api.ts';
import type { Limite } from '../../comum/limites.ts';
import { numero as lerNumero } from '../../comum/numeros.ts';
import { barra, type Controle, numero, type OpcoesDeBarra, type OpcoesDeNumero } from '../controles.ts';
import { T } from '../i18n.ts';
import { classes, el, type Filho } from '../kit/el.ts';

/** A row of a panel's table. A field that holds no number shows `padrao`, which a double click restores. */
export type LinhaDeBarra<Campo extends string> = Omit<OpcoesDeBarra, 'valor' | 'aoMudar'> & {
  campo: Campo;
  rotulo: string;
  padrao: number;
};

export type LinhaDeNumero<Campo extends string> = Omit<OpcoesDeNumero, 'valor' | 'aoMudar'> & {
  campo: Campo;
  rotulo: string;
};

/** Where the rows of a table read their fields, and who writes them. */
export type Valores<Campo extends string> = {
  atuais: Partial<Record<Campo, unknown>>;
  mudar: (campo: Campo, valor: number) => boolean;
};

/** `literal` is for a name that a person gave: it is shown as it is. */
export type OpcaoDaLista = Opcao & { literal?: true };

export type OpcoesDeBotao = {
  /** The tooltip. */
  dica?: string;
  /** For a button that shows a sign and no word: its tooltip and accessible name. */
  nome?: string;
  /** Stands before the label and is not translated, such as "+". */
  sinal?: string;
  classe?: string | false;
  /** Makes it a toggle. */
  ligado?: boolean;
  desabilitado?: boolean;
};

/** A bar's ends for a field of the project. */
export const faixa = ({ menor, maior }: Limite): { min: number; max: number } => ({ min: menor, max: maior });

export function barras<Campo extends string>(
  tabela: readonly LinhaDeBarra<Campo>[],
  valores: Valores<NoInfer<Campo>>,
): HTMLElement[] {
  return tabela.map((linha) => linhaDeBarra(linha, valores));
}

export function linhaDeBarra<Campo extends string>(
  linha: LinhaDeBarra<Campo>,
  valores: Valores<NoInfer<Campo>>,
): HTMLElement {
  return ligarAoCampo(barra, linha, valores);
}

export function linhaDeNumero<Campo extends string>(
  linha: LinhaDeNumero<Campo>,
  valores: Valores<NoInfer<Campo>>,
): HTMLElement {
  return campo(linha.rotulo, ligarAoCampo(numero, linha, valores));
}

/** For a list with no room for labels: the label becomes the tooltip and the accessible name. */
export function numeroSemRotulo<Campo extends string>(
  linha: LinhaDeNumero<Campo>,
  valores: Valores<NoInfer<Campo>>,
): HTMLElement {
  const controle = ligarAoCampo(numero, linha, valores);
  controle.ariaLabel = controle.title = T(linha.rotulo);
  return controle;
}

/** A label, and the control that it names. */
export function campo(rotulo: string, controle: HTMLElement): HTMLElement {
  controle.ariaLabel = T(rotulo);
  return el('div', { class: 'campo' }, el('span', { class: 'rot' }, T(rotulo)), controle);
}

export function selecao(
  opcoes: readonly OpcaoDaLista[],
  valor: string,
  aoMudar: (id: string) => boolean,
): HTMLSelectElement {
  const lista = el(
    'select',
    { class: 'escolha' },
    ...opcoes.map(({ id, nome, literal }) =>
      el('option', { value: id, selected: id === valor }, literal ? nome : T(nome)),
    ),
  );
  const pintada = lista.selectedIndex;
  lista.addEventListener('change', () => {
    if (!aoMudar(lista.value)) lista.selectedIndex = pintada;
  });
  return lista;
}

/** Reports every key. Like the two below, it needs `segurarPainel` when its changes make a burst. */
export function areaDeTexto(valor: string, aoMudar: (texto: string) => boolean): HTMLTextAreaElement {
  return ligarEntrada(el('textarea', { class: 'entrada', rows: 2 }), valor, aoMudar);
}

export function entradaDeTexto(valor: string, aoMudar: (texto: string) => boolean): HTMLInputElement {
  return ligarEntrada(el('input', { class: 'entrada', type: 'text', autocomplete: 'off' }), valor, aoMudar);
}

/** Takes and reports "#RRGGBB". */
export function seletorDeCor(valor: string, aoMudar: (cor: string) => boolean): HTMLInputElement {
  const entrada = el('input', { class: 'entrada', type: 'color' });
  return ligarEntrada(entrada, valor, (cor) => aoMudar(cor.toUpperCase()));
}

export function botao(
  rotulo: string,
  acao: () => void,
  { nome, dica = nome, sinal, classe, ligado, desabilitado }: OpcoesDeBotao = {},
): HTMLButtonElement {
  return el(
    'button',
    {
      class: classes('botao', classe, ligado && 'on'),
      title: dica && T(dica),
      'aria-label': nome && T(nome),
      'aria-pressed': ligado,
      disabled: desabilitado,
      onclick: acao,
    },
    sinal ? `${sinal} ${T(rotulo)}` : T(rotulo),
  );
}

/** Reports the opposite of the state that it was painted with. */
export function botaoLiga(
  rotulo: string,
  ligado: boolean,
  aoMudar: (ligado: boolean) => void,
): HTMLButtonElement {
  return botao(rotulo, () => aoMudar(!ligado), { ligado: Boolean(ligado) });
}

export function linhaBotoes(...botoes: Filho[]): HTMLElement {
  return el('div', { class: 'fila' }, ...botoes);
}

/** The caller translates these parts, since a hint may mix words, numbers and bold text. */
export function dica(...partes: Filho[]): HTMLElement {
  return el('p', { class: 'dica' }, ...partes);
}

/** For sound settings that the page doesn't play: people turned them further, or took them for broken. */
export function soNoFilme(): HTMLElement {
  return dica(T('você ouve isto no filme exportado, não aqui'));
}

function ligarAoCampo<Campo extends string>(
  criar: (opcoes: OpcoesDeNumero) => Controle,
  linha: LinhaDeNumero<Campo> & { padrao?: number },
  { atuais, mudar }: Valores<Campo>,
): Controle {
  const controle = criar({
    ...linha,
    valor: lerNumero(atuais[linha.campo], linha.padrao),
    aoMudar(valor) {
      // Opening a number and leaving it is no change: it would overwrite a stored value beyond the row's range.
      if (valor === mostrado) return;
      if (mudar(linha.campo, valor)) mostrado = valor;
      else controle.definir(mostrado);
    },
  });
  let mostrado = controle.valor();
  return controle;
}

function ligarEntrada<Entrada extends HTMLInputElement | HTMLTextAreaElement>(
  entrada: Entrada,
  valor: string,
  aoMudar: (valor: string) => boolean,
): Entrada {
  let aceito = valor;
  entrada.value = valor;
  entrada.addEventListener('input', () => {
    if (aoMudar(entrada.value)) aceito = entrada.value;
    else entrada.value = aceito;
  });
  return entrada;
}
