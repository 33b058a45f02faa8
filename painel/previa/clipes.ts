// The clips of the working project that the preview shows.

import type { TipoDeTrilha } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import {
  acharCamada,
  acharClipe,
  acharTransicao,
  type CamadaAchada,
  type ClipeAchado,
  type TransicaoAchada,
} from './cena.ts';

/**
 * The tracks are read from `APP.projeto` at each call, so callers follow a change of project by
 * themselves; a result kept from before still points at clips of the old record.
 */
export function clipeEm(t: number, tipo: TipoDeTrilha = 'video'): ClipeAchado | null {
  return acharClipe(APP.projeto.trilhas, t, tipo);
}

export function transicaoEm(t: number): TransicaoAchada | null {
  return acharTransicao(APP.projeto.trilhas, t);
}

export function camadaEm(t: number): CamadaAchada | null {
  return acharCamada(APP.projeto.trilhas, t);
}
