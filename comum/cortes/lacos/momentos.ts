// Which moment of a shot a thing stands over: a second of its file, or of a photo's time. 0 is the shot's beginning, whatever
// it plays.

import { segundoDoArquivo, tempoNaTimeline } from '../../clipes.ts';
import { limitar } from '../../numeros.ts';
import { tempoParado } from '../../projeto/duracao.ts';
import { fimNoArquivo } from '../../projeto/tempo.ts';
import type { Clipe } from '../../projeto/tipos.ts';
import { QUASE } from '../folgas.ts';

/** Where the shot plays that second. One that was trimmed off is at its edge. */
export function ondeFica(clipe: Readonly<Clipe>, segundo: number): number {
  if (!segundo) return clipe.inicio;
  const parado = tempoParado(clipe);
  if (parado) return clipe.inicio + Math.min(segundo, parado);
  return tempoNaTimeline(clipe, limitar(segundo, clipe.entrada, fimNoArquivo(clipe)));
}

/** The second that stands at this moment of the timeline. */
export function segundoEm(clipe: Readonly<Clipe>, t: number): number {
  if (t < clipe.inicio + QUASE) return 0;
  return tempoParado(clipe) ? t - clipe.inicio : segundoDoArquivo(clipe, t);
}

/** Whether the shot plays that second now. */
export function mostra(clipe: Readonly<Clipe>, segundo: number): boolean {
  const parado = tempoParado(clipe);
  if (!segundo || parado) return segundo <= parado;
  return clipe.entrada <= segundo && segundo < fimNoArquivo(clipe);
}
