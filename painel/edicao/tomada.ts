// Which clips an edit of one clip is meant for. After a pause cut, one take is many clips.

import { type ClipeNaTrilha, pedacosDaTomada, pedacosDaVoz } from '../../comum/clipes.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { selecionados } from './selecao.ts';

/** In Simple mode, where nobody thinks of clips, the whole take. */
export function clipesDaMesa({ trilha, clipe }: ClipeNaTrilha): Clipe[] {
  return APP.modo === 'simples' ? pedacosDaTomada(trilha, clipe) : [clipe];
}

/** For the treatment of a voice, which gets `modelo`: those whose sound must stay alike, or the clips that are selected with this one. */
export function clipesDaVoz({ trilha, clipe }: ClipeNaTrilha, modelo?: string): Clipe[] {
  const escolhidos = selecionados().flatMap((um) => (um.trilha.trancada ? [] : um.clipe));
  return escolhidos.length > 1 && escolhidos.includes(clipe)
    ? escolhidos
    : pedacosDaVoz(trilha, clipe, modelo);
}
