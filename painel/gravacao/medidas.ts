// Levels and lengths as the recording bar shows them.

import type { NivelDeEntrada } from '../../comum/api.ts';
import { limitar } from '../../comum/numeros.ts';
import { T } from '../i18n.ts';

const SILENCIO = -99;

/** The width of a level bar in percent, on a scale from −60 to 0 dBFS. */
export function recPct(db?: number | null): number {
  return limitar((((db ?? SILENCIO) + 60) / 60) * 100, 0, 100);
}

/** 65.37 is "01:05,3". Truncated, so that the label never runs ahead of the take. */
export function recTempo(segundos: number): string {
  const decimos = Math.max(0, Math.floor(segundos * 10));
  const doisDigitos = (n: number): string => String(Math.floor(n)).padStart(2, '0');
  return `${doisDigitos(decimos / 600)}:${doisDigitos((decimos % 600) / 10)},${decimos % 10}`;
}

export function rotuloDoPico({ picoE = SILENCIO, picoD = SILENCIO }: Partial<NivelDeEntrada>): string {
  const pico = Math.max(picoE, picoD);
  return pico <= SILENCIO + 1 ? '—' : `${T('pico')} ${pico.toFixed(1)} dBFS`;
}
