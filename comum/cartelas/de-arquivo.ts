// Captions of a file whose clock doesn't begin with the film's.

import type { Trecho } from '../projeto/tempo.ts';

const HORA = 3600;

/**
 * By how many seconds captions that would begin behind the film's end come earlier if they belong to its start. Television
 * counts from a full hour. 0 where they begin while the film plays, or there is none.
 */
export function recuoAteOFilme(legendas: readonly Trecho[], filme: number): number {
  const primeira = legendas.reduce((menor, { inicio }) => Math.min(menor, inicio), Number.POSITIVE_INFINITY);
  if (!filme || primeira < filme) return 0;
  const horas = Math.floor(primeira / HORA) * HORA;
  return horas && primeira - horas < filme ? horas : primeira;
}
