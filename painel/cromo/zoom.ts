// The timeline's zoom bar. It sets the scale, and follows whatever else does.

import { chave, T } from '../i18n.ts';
import { el } from '../kit/el.ts';
import { barraDaEscala, CURSO_DO_ZOOM, escalaDaBarra } from '../kit/medidas.ts';
import { escala, TL } from '../timeline.ts';

export function barraDeZoom(): HTMLInputElement {
  // The key itself goes into the data-t attributes, beside the text in the present language, so
  // the label can be translated again later.
  const nome = chave('zoom da linha do tempo');
  const barra = el('input', {
    id: 't-zoom',
    type: 'range',
    min: 0,
    max: CURSO_DO_ZOOM,
    step: 1,
    title: T(nome),
    'aria-label': T(nome),
    'data-t-title': nome,
    'data-t': nome,
    'data-t-attr': 'aria-label',
  });
  ligarZoomDaTimeline(barra);
  return barra;
}

function ligarZoomDaTimeline(barra: HTMLInputElement): void {
  // The scale last painted; undefined at first, so the first call below always paints.
  let mostrada: number | undefined;
  barra.addEventListener('input', () => escala(escalaDaBarra(barra.valueAsNumber)));
  // There is one such slot, so a second bar would take it from the first.
  TL.aoEscala = (nova) => {
    if (nova === mostrada) return;
    mostrada = nova;
    // Setting the value from code fires no input event, so this doesn't loop back into escala.
    barra.valueAsNumber = barraDaEscala(nova);
    barra.setAttribute('aria-valuetext', `${Math.round(nova)} px/s`);
  };
  // Called once by hand, so the bar starts at the present scale.
  TL.aoEscala(TL.escala);
}
