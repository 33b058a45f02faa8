// The day of a change, as people speak of it.

import { localeAtual, T } from '../i18n.ts';

const UM_DIA = 86_400_000;

/** Both times in milliseconds. By the calendar: what was saved a minute before midnight is of yesterday. */
export function quando(instante: number, agora = Date.now()): string {
  // Rounded, because a day is an hour longer or shorter when the clocks change.
  const dias = Math.round((meiaNoite(agora) - meiaNoite(instante)) / UM_DIA);
  if (dias === 0) return T('hoje');
  if (dias === 1) return T('ontem');
  return diaEMes().format(instante);
}

/** The first date of a page takes as long as a hundred cards: the browser loads the language's calendar for it. */
export function prepararDatas(): void {
  diaEMes();
}

let formato: { locale: string; dias: Intl.DateTimeFormat } | undefined;

/** Kept from date to date: each new one costs a tenth of a millisecond, and hundreds of cards show a date. */
function diaEMes(): Intl.DateTimeFormat {
  const locale = localeAtual();
  if (formato?.locale !== locale)
    formato = { locale, dias: new Intl.DateTimeFormat(locale, { day: '2-digit', month: '2-digit' }) };
  return formato.dias;
}

function meiaNoite(instante: number): number {
  return new Date(instante).setHours(0, 0, 0, 0);
}
