// The fields of the studio's settings. Each reports what was chosen; `definir` shows a value and reports nothing.

import { numero } from '../../comum/numeros.ts';
import { fmt } from '../controles.ts';
import { T } from '../i18n.ts';
import { el } from '../kit/el.ts';

/**
 * `padrao` must lie on the grid that `min` and `passo` span, or dragging can never land on it
 * exactly; `max` must differ from `min`, because the filled share divides by their difference.
 */
export type Limites = { min: number; max: number; passo: number; padrao: number };

export type Deslizante = { raiz: HTMLElement; definir: (valor: number) => void };

export function lista(
  id: string,
  opcoes: readonly HTMLOptionElement[],
  escolhida: string,
  aoEscolher: (valor: string) => void,
): HTMLSelectElement {
  const campo = el('select', { id, class: 'escolha', onchange: () => aoEscolher(campo.value) }, ...opcoes);
  // Set once the options are inside, since a select can only take the value of an option it holds.
  campo.value = escolhida;
  return campo;
}

export function texto(
  id: string,
  { nome, dica, maximo }: { nome: string; dica: string; maximo: number },
  aoEscrever: (valor: string) => void,
): HTMLInputElement {
  const atributos = { id, class: 'entrada', dir: 'auto', maxlength: maximo, placeholder: T(dica) };
  const campo = el('input', { ...atributos, 'aria-label': T(nome), oninput: () => aoEscrever(campo.value) });
  return campo;
}

/**
 * `inicial` has to be in the form `#rrggbb`; a colour input turns other text into black.
 */
export function cor(id: string, inicial: string, aoEscolher: (valor: string) => void): HTMLInputElement {
  const atributos = { id, class: 'entrada', type: 'color', value: inicial };
  const campo = el('input', { ...atributos, oninput: () => aoEscolher(campo.value) });
  return campo;
}

/** `rotulo` is Portuguese. */
export function deslizante(
  id: string,
  rotulo: string,
  { min, max, passo, padrao }: Limites,
  aoMudar: (valor: number) => void,
): Deslizante {
  // Without a value the range rests at its middle and the readout stays empty until `definir` is
  // first called.
  const trilho = el('input', { id, type: 'range', min, max, step: passo });
  // The range tells its value itself.
  const leitura = el('output', { for: id, 'aria-hidden': true });
  const raiz = el(
    'div',
    { class: 'capa-deslizante' },
    el('label', { class: 'rot', for: id }, T(rotulo)),
    trilho,
    leitura,
  );
  function definir(valor: number): void {
    trilho.value = String(valor);
    // The share of the track left of the thumb, for the stylesheet: from 0.5 to 1.5, a value of
    // 1.06 gives 56%.
    trilho.style.setProperty('--parte', `${((valor - min) / (max - min)) * 100}%`);
    leitura.textContent = fmt(valor, 2);
    raiz.classList.toggle('neutra', valor === padrao);
  }
  trilho.addEventListener('input', () => {
    const valor = numero(trilho.value, padrao);
    // Setting `value` from code fires no `input` event, so this call cannot start the listener
    // again.
    definir(valor);
    aoMudar(valor);
  });
  return { raiz, definir };
}
