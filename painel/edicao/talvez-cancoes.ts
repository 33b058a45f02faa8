// Which sounds of the film may be songs, by what the page knows of their files already.

import { cancoesDe } from '../../comum/cortes.ts';
import type { Clipe } from '../../comum/projeto.ts';
import { vozOuCancao } from '../../comum/voz-ou-cancao.ts';
import { APP } from '../app/estado.ts';
import { colunasDe, envelopeDe } from '../timeline.ts';

/** For whoever looks for a voice, or for music: a long sound counts, unless somebody is known to speak in it. */
export function talvezCancoes(): ReadonlySet<Clipe> {
  return new Set([...cancoesDe(APP.projeto)].filter((clipe) => vozOuCancaoDe(clipe) !== 'voz'));
}

/** What is known of the clip's sound by now: nothing is heard or read for it. */
export function vozOuCancaoDe(clipe: Clipe): ReturnType<typeof vozOuCancao> {
  const onda = envelopeDe(clipe.caminho);
  const palavras = APP.transcricoes[clipe.caminho]?.palavras;
  return vozOuCancao(clipe, { palavras, onda: onda && colunasDe(onda) });
}
