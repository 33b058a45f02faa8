// The controls that edit a number: a field that is dragged or typed, a bar, a vertical fader. They know
// nothing of the project: each reports every change at once, and the caller makes undo steps of them.

import { limitar } from '../comum/numeros.ts';
import { arrastarNaVertical } from './controles/arrasto.ts';
import { barra, grupoBarras } from './controles/barra.ts';
import { fader } from './controles/fader.ts';
import { fmt, numero } from './controles/numero.ts';

export * from './controles/barra.ts';
export * from './controles/fader.ts';
export * from './controles/numero.ts';

export const QB = {
  knob: barra,
  numero,
  fader,
  barra,
  grupoKnobs: grupoBarras,
  grupoBarras,
  arrastar: arrastarNaVertical,
  clamp: limitar,
  fmt,
};
