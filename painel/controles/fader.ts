// The vertical fader, with a level meter beside its rail.

import { limitar } from '../../comum/numeros.ts';
import { el } from '../kit/el.ts';
import { AJUSTE_FINO, arrastarNaVertical } from './arrasto.ts';
import { type Controle, contido, type OpcoesDeControle } from './numero.ts';

export type Fader = Controle & { medir: (porCento: number) => void };

/** The pixels of drag from one end to the other. */
const CURSO = 120;
const UNIDADE = 1;

export function fader({ min = 0, max = 2, valor: inicial = UNIDADE, aoMudar }: OpcoesDeControle = {}): Fader {
  // A valid value to fall back on if the initial one isn't finite.
  let valor = contido(UNIDADE, min, max);

  const definir = (novo: number): void => {
    if (Number.isFinite(novo)) valor = contido(novo, min, max);
    // Measured from the top, so `max` is 0%: from 0 to 2, a value of 1.5 sits at 25%.
    alca.style.top = `${((max - valor) / (max - min)) * 100}%`;
  };
  const mudar = (novo: number): void => {
    definir(novo);
    aoMudar?.(valor);
  };
  const medir = (porCento: number): void => {
    // The meter has its own scale in per cent and never touches the value.
    nivel.style.height = `${limitar(porCento, 0, 100)}%`;
  };

  const [alca, nivel] = [el('b'), el('i')];
  const trilho = el('span', { class: 'trilho', ondblclick: () => mudar(UNIDADE) }, alca);
  const caixa = el('div', { class: 'fader', vertical: true }, trilho, el('span', { class: 'vu' }, nivel));
  // Each move adds to the limited value, so turning back at an end takes effect at once. From 0 to
  // 2, 12 px upward add 0.2, or 0.03 with Shift.
  arrastarNaVertical(trilho, (delta, fino) =>
    mudar(valor + ((delta * (max - min)) / CURSO) * (fino ? AJUSTE_FINO : 1)),
  );

  definir(inicial);
  return Object.assign(caixa, { definir, valor: () => valor, medir });
}
