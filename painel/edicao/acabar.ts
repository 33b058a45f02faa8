// What ended with the film still does after any edit by the person. In the studio, pictures stay as they are.

import { acabarComOFilme, temMusica } from '../../comum/cortes.ts';
import type { Projeto } from '../../comum/projeto.ts';
import { APP } from '../app/estado.ts';
import { desenhar } from '../timeline.ts';

/** `antes` is the project's text before the edit. */
export function acabarComOFilmeDe(antes: string): void {
  const { projeto, modo } = APP;
  const comImagens = projeto.trilhas.filter(({ tipo, clipes }) => tipo === 'video' && clipes.length);
  const imagens = modo !== 'estudio' && comImagens.length > 1;
  if (!imagens && !projeto.trilhas.some(temMusica)) return;
  const { trilhas }: Pick<Projeto, 'trilhas'> = JSON.parse(antes);
  const eram = new Map(trilhas.flatMap(({ clipes }) => clipes.map((clipe) => [clipe._id, clipe])));
  const acabaram = acabarComOFilme(projeto, { trilhas, era: ({ _id }) => eram.get(_id) }, { imagens });
  // A drag has painted all else by then.
  if (acabaram) desenhar();
}
