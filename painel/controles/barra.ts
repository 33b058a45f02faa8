// The bar: a label, a track that follows the pointer, and its number, which can be dragged or typed.

import { T } from '../i18n.ts';
import { arrastar } from '../kit/arrastar.ts';
import { el } from '../kit/el.ts';
import { aoRodar } from '../kit/rodar.ts';
import { type Controle, contido, numero, type OpcoesDeNumero } from './numero.ts';

/**
 * `passo` is left out because the bar derives it from its range.
 */
export type OpcoesDeBarra = Omit<OpcoesDeNumero, 'passo'> & {
  /** Portuguese; translated here. */
  rotulo?: string;
  /** What a double click restores. */
  padrao?: number;
  /** Fills from the middle. */
  bipolar?: boolean;
};

export type GrupoDeBarras = HTMLElement & { controles: Record<string, Controle> };

/**
 * Track, wheel and number field all report through `mudar`, which repaints and then tells the
 * caller. `definir` only repaints, and since the field's own `definir` is silent too, a typed
 * number doesn't go round in a loop.
 */
export function barra(opcoes: OpcoesDeBarra = {}): Controle {
  const { min = 0, max = 1, valor: inicial = 0, casas = 2, sufixo = '', bipolar = false, aoMudar } = opcoes;
  const curso = max - min;
  // Undefined and NaN are both passed over: first the given default, then the initial value, then
  // `min`.
  const padrao = [opcoes.padrao, inicial].find(Number.isFinite) ?? min;
  const rotulo = T(opcoes.rotulo ?? '');
  let valor = contido(padrao, min, max);

  const definir = (novo: number): void => {
    // A number that isn't finite leaves the old value, which is painted again.
    if (Number.isFinite(novo)) valor = contido(novo, min, max);
    const origem = bipolar ? 0.5 : 0;
    // A range of zero length would divide by zero, so the handle rests at the origin.
    const fracao = curso ? (valor - min) / curso : origem;
    // The fill spans from the origin to the handle, whichever is further left. Bipolar from -1 to
    // 1 with -0.5: the fraction is 0.25, so it starts at 25% and is 25% wide.
    preenchido.style.left = `${Math.min(fracao, origem) * 100}%`;
    preenchido.style.width = `${Math.abs(fracao - origem) * 100}%`;
    alca.style.left = `${fracao * 100}%`;
    // The default is rounded and limited like the value, or the two might never be equal.
    linha.classList.toggle('neutra', valor === contido(padrao, min, max));
    campo.definir(valor);
  };
  const mudar = (novo: number): void => {
    definir(novo);
    aoMudar?.(valor);
  };

  // `definir` uses these, `campo` and `linha`, so it can't be called before all of them exist.
  const [preenchido, alca] = [el('i'), el('b')];
  const trilho = el('span', { class: 'trilho', ondblclick: () => mudar(padrao) }, preenchido, alca);
  const campo = numero({ min, max, casas, sufixo, passo: curso / 100, aoMudar: mudar });
  const linha = el(
    'div',
    { class: 'barra' },
    el('span', { class: 'rot', title: rotulo }, rotulo),
    trilho,
    campo,
  );
  campo.ariaLabel = rotulo;

  trilho.addEventListener('pointerdown', (aperto) => {
    if (aperto.button !== 0) return;
    const { left, width } = trilho.getBoundingClientRect();
    // Beyond the track's ends this leaves the range; `definir` brings it back.
    const valorEm = (x: number): number => min + ((x - left) / width) * curso;
    let x = aperto.clientX;
    arrastar(trilho, aperto, {
      desdeOAperto: true,
      aoMover(e) {
        // With Shift the value moves by a tenth of the pointer's way from where it stands: on a
        // 200 px track from 0 to 1, 20 px add 0.01 instead of 0.1.
        mudar(e.shiftKey ? valor + (valorEm(e.clientX) - valorEm(x)) * 0.1 : valorEm(e.clientX));
        x = e.clientX;
      },
    });
    // A press without any movement sets the value too.
    mudar(valorEm(x));
  });
  aoRodar(linha, (dentes, { shiftKey }) => mudar(valor + (dentes * curso) / (shiftKey ? 500 : 100)));

  definir(inicial);
  return Object.assign(linha, { definir, valor: () => valor });
}

/** One bar for each entry, stacked; `controles` finds them by `id`. */
export function grupoBarras(lista: readonly (OpcoesDeBarra & { id: string })[]): GrupoDeBarras {
  const barras = lista.map((opcoes) => [opcoes.id, barra(opcoes)] as const);
  const grupo = el('div', { class: 'barras-de-valor' }, ...barras.map(([, uma]) => uma));
  // If an `id` occurs twice, both bars are shown but `controles` holds the later one.
  return Object.assign(grupo, { controles: Object.fromEntries(barras) });
}
