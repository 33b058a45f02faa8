// The number field: dragged up and down, stepped by keys, typed after a click.

import { arredondar, limitar } from '../../comum/numeros.ts';
import { comDecimais } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { focadoPeloTeclado } from '../kit/foco.ts';
import { aoRepintar } from '../kit/repintar.ts';
import { AJUSTE_FINO, arrastarNaVertical } from './arrasto.ts';

/** `definir` sets the value within the control's limits and doesn't report it. */
export type Controle = HTMLElement & { definir: (valor: number) => void; valor: () => number };

/** By number field: how typing into it begins, with what was already typed if a repaint has interrupted it. */
const digitacoes = new WeakMap<Element, (retomada?: Retomada) => void>();

type Retomada = {
  peloTeclado: boolean;
  digitado?: { texto: string; cursor: [inicio: number, fim: number] };
};

export type OpcoesDeControle = {
  min?: number;
  max?: number;
  valor?: number;
  aoMudar?: (valor: number) => void;
};

export type OpcoesDeNumero = OpcoesDeControle & {
  /** For each pixel of a drag and each arrow key. */
  passo?: number;
  casas?: number;
  sufixo?: string;
};

const LIMITE = 1_000_000;

export function numero(opcoes: OpcoesDeNumero = {}): Controle {
  const { min = -Infinity, max = Infinity, passo = 0.1, casas = 2, sufixo = '', aoMudar } = opcoes;
  const texto = new Text();
  const campo = el(
    'span',
    {
      class: 'numero',
      role: 'spinbutton',
      tabindex: 0,
      'aria-valuemin': Number.isFinite(min) ? min : null,
      'aria-valuemax': Number.isFinite(max) ? max : null,
    },
    texto,
  );
  let valor = 0;
  let arrastou = false;

  const definir = (novo: number): void => {
    valor = contido(Number.isFinite(novo) ? novo : valor, Math.max(min, -LIMITE), Math.min(max, LIMITE));
    texto.data = fmt(valor, casas) + sufixo;
    campo.ariaValueNow = String(valor);
    campo.ariaValueText = texto.data;
  };
  const mudar = (novo: number): void => {
    if (!Number.isFinite(novo)) return;
    definir(novo);
    aoMudar?.(valor);
  };
  const digitar = (retomada?: Retomada): void => abrirDigitacao(campo, valor, mudar, retomada);

  arrastarNaVertical(campo, (delta, fino) => {
    arrastou = true;
    mudar(valor + delta * passo * (fino ? AJUSTE_FINO : 1));
  });
  campo.addEventListener('pointerdown', () => {
    arrastou = false;
  });
  campo.addEventListener('click', (e) => e.target === campo && !arrastou && digitar());
  campo.addEventListener('dblclick', (e) => e.stopPropagation());
  campo.addEventListener('keydown', (e) => {
    if (e.target !== campo) return;
    const seta = passo * (e.shiftKey ? 10 : e.altKey ? 0.1 : 1);
    const teclas: Record<string, () => void> = {
      ArrowUp: () => mudar(valor + seta),
      ArrowRight: () => mudar(valor + seta),
      ArrowDown: () => mudar(valor - seta),
      ArrowLeft: () => mudar(valor - seta),
      PageUp: () => mudar(valor + passo * 10),
      PageDown: () => mudar(valor - passo * 10),
      Home: () => mudar(min),
      End: () => mudar(max),
      Enter: () => digitar(),
      F2: () => digitar(),
    };
    if (e.key in teclas) e.preventDefault();
    teclas[e.key]?.();
  });

  digitacoes.set(campo, digitar);
  definir(opcoes.valor ?? 0);
  return Object.assign(campo, { definir, valor: () => valor });
}

export function digitandoNumero(): boolean {
  return document.querySelector('.numero > input:focus') !== null;
}

/** With the decimals of the language. What is no finite number reads 0, and so does what only rounds to "-0". */
export function fmt(valor: number, casas: number): string {
  const texto = (Number.isFinite(valor) ? valor : 0).toFixed(casas);
  return comDecimais(Number(texto) === 0 ? texto.replace('-', '') : texto);
}

/** Within the limits, and without the dust that sums of steps gather: 0.1 three times is 0.3. */
export function contido(valor: number, min: number, max: number): number {
  return limitar(arredondar(valor, 9), min, max);
}

function abrirDigitacao(
  campo: HTMLElement,
  valor: number,
  aceitar: (valor: number) => void,
  retomada?: Retomada,
): void {
  const escrito = comDecimais(valor);
  const { peloTeclado } = retomada ?? { peloTeclado: focadoPeloTeclado(campo) };
  const entrada = el('input', {
    value: retomada?.digitado?.texto ?? escrito,
    inputmode: 'decimal',
    'aria-label': campo.ariaLabel,
  });
  const escuta = new AbortController();
  const fechar = (tomar: boolean): void => {
    escuta.abort();
    // Whoever has clicked there goes on with the film, and its keys.
    if (peloTeclado && entrada.matches(':focus')) campo.focus();
    entrada.remove();
    const lido = Number.parseFloat(entrada.value.replace(',', '.').replace('−', '-'));
    if (tomar) aceitar(Number.isNaN(lido) ? valor : lido);
  };
  entrada.addEventListener('blur', () => fechar(true), escuta);
  entrada.addEventListener('keydown', (e) => {
    if (e.key === 'Enter' || e.key === 'Escape') fechar(e.key === 'Enter');
  });
  aoRepintar(entrada, campo, () => {
    escuta.abort();
    const { value: texto, selectionStart, selectionEnd } = entrada;
    const cursor: [number, number] = [selectionStart ?? 0, selectionEnd ?? 0];
    return (novo) => {
      if (novo.ariaLabel !== campo.ariaLabel) return;
      // Nothing was typed yet: the number may have changed meanwhile.
      digitacoes.get(novo)?.({ peloTeclado, ...(texto !== escrito && { digitado: { texto, cursor } }) });
    };
  });
  campo.append(entrada);
  entrada.focus();
  if (retomada?.digitado) entrada.setSelectionRange(...retomada.digitado.cursor);
  else entrada.select();
}
