// The cover check as the person reads it: the verdict, and a badge for each rule.

import { T, Tf } from '../i18n.ts';
import { classes, el } from '../kit/el.ts';
import type { Conferencia, ItemDaConferencia } from './conferir.ts';

/**
 * Without a title there is no general verdict, only the reason, always as an alert.
 */
export function selosDe({ itens, veredito }: Conferencia): HTMLElement[] {
  if (veredito === 'SEM TEXTO')
    return itens.map((item) => el('span', { class: 'selo alerta' }, `${T(item.rot)} — ${detalheDe(item)}`));
  const geral =
    veredito === 'APROVADA'
      ? el('b', { class: 'selo ok' }, T('Capa conferida'))
      : el('b', { class: 'selo alerta' }, T('Há o que ajustar'));
  return [geral, ...itens.map(seloDe)];
}

/**
 * A rule that passed shows just its label, and keeps the detail in the tooltip. The mark is hidden
 * from screen readers.
 */
function seloDe(item: ItemDaConferencia): HTMLElement {
  const [rotulo, detalhe] = [T(item.rot), detalheDe(item)];
  return el(
    'span',
    { class: classes('selo', !item.ok && 'alerta'), title: `${rotulo}: ${detalhe}` },
    el('i', { 'aria-hidden': true }, item.ok ? '✓' : '!'),
    item.ok ? rotulo : `${rotulo} — ${detalhe}`,
  );
}

function detalheDe({ det, vars = {} }: ItemDaConferencia): string {
  // A list holds texts to translate one by one. Other values go in as they are.
  const valores = Object.entries(vars).map(([nome, valor]) => [
    nome,
    typeof valor === 'object' ? valor.map(T).join(', ') : valor,
  ]);
  // The sentence is translated with its placeholders still in it, and filled afterwards.
  return Tf(det, Object.fromEntries(valores));
}
