// Where a take lies on the timeline: what is said lies under the picture to which it was said.

import type { TakeDeAudio } from '../../comum/api.ts';
import { arredondar } from '../../comum/numeros.ts';

/** The needle at a moment of the first playback during a take. Times are milliseconds since 1970, as the engine's. */
export type Marco = { desde: number; quando: number; agulha: number };

/** Milliseconds of playback after which the needle runs in step with the picture. */
const ASSENTADA = 1000;

/** For each look at a running take. `agulha` is null while the film doesn't play. */
export function lerMarco(marco: Marco | null, agulha: number | null): Marco | null {
  const quando = Date.now();
  const desde = marco?.desde ?? quando;
  return agulha === null || quando > desde + ASSENTADA ? marco : { desde, quando, agulha };
}

/**
 * The start of the take's clip, and the seconds of the take that would lie before the film's start. To a film
 * that stood still, the sound begins at the needle, later by the time that the input took to open.
 */
export function lugarDoTake(
  take: Pick<TakeDeAudio, 'disparo' | 'latenciaMs' | 'duracao' | 'inicioNaLinha'>,
  marco: Marco | null,
): { inicio: number; entrada: number } {
  const comecou = take.disparo + take.latenciaMs;
  const tocou = marco && marco.desde < comecou + take.duracao * 1000;
  const inicio = arredondar(tocou ? marco.agulha + (comecou - marco.quando) / 1000 : take.inicioNaLinha, 3);
  return { inicio: Math.max(0, inicio), entrada: Math.max(0, -inicio) };
}
