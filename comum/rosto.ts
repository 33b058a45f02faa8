// Where the crop that follows a face is centred. The keys are told in the file's time, because a clip's
// cut may still change after the face was measured.

import { chavesVistas, chaves as lerChaves, valorEm } from './chaves.ts';
import { numero } from './numeros.ts';
import type { ChaveDeRosto } from './projeto/tipos.ts';
import { ehRegistro } from './registro.ts';

/** The crop's centre at `t` seconds of the file, in fractions of its frame. */
export function centroEm(chaves: readonly ChaveDeRosto[], t: number): { x: number; y: number } {
  const lista = lerChaves(chaves);
  if (!lista.length) return { x: 0.5, y: 0.5 };
  return { x: valorEm(lista, 'x', t), y: valorEm(lista, 'y', t) };
}

/**
 * The keys that move the crop while the file runs from `de` to `ate`: measured for a whole recording,
 * they would fill the command of a film cut into many clips. With `reverso` they are mirrored in time as
 * the picture is, so that `t` still counts from `de`. A stretch without length is a still: one centre.
 */
export function chavesDoTrecho(
  chaves: readonly ChaveDeRosto[],
  de: number,
  ate: number,
  reverso = false,
): ChaveDeRosto[] {
  const lista = chaves
    .filter(ehRegistro)
    .map((chave) => ({ ...chave, t: numero(chave.t) }))
    .sort((a, b) => a.t - b.t);
  if (ate <= de) return lista.length ? [{ t: de, ...centroEm(lista, de) }] : [];
  const trecho = chavesVistas(lista, de, ate);
  return reverso ? trecho.map((chave) => ({ ...chave, t: de + ate - chave.t })).reverse() : trecho;
}
