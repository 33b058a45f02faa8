// The ids that tie an agent's captions to their clip. The editor's split copies a clip's `id` to both halves.

import { criarDonoDeCartela } from '../../comum/cartelas.ts';
import type { Clipe, Projeto } from '../../comum/projeto.ts';
import { vinculadosA } from '../../comum/vinculos.ts';
import { novoIdClipe } from './achar.ts';

/** The id for this clip's captions. Of the pieces that share one, each that is captioned gets its own. */
export function garantirId(projeto: Projeto, clipe: Clipe): string {
  const juntos = new Set([clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)]);
  const repetido = projeto.trilhas.some(({ clipes }) =>
    clipes.some((outro) => outro.id === clipe.id && !juntos.has(outro)),
  );
  return clipe.id && !repetido ? clipe.id : renovarId(projeto, clipe);
}

/** A film and its separated sound get the same one, since they share their captions. */
export function renovarId(projeto: Projeto, clipe: Clipe): string {
  const id = novoIdClipe();
  for (const parte of [clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)]) parte.id = id;
  return id;
}

/** For the second half of a divided clip: the captions that lie over it become its own. */
export function renovarIdComLegendas(projeto: Projeto, clipe: Clipe): void {
  const antigo = clipe.id;
  const id = renovarId(projeto, clipe);
  const donoDe = criarDonoDeCartela(projeto);
  for (const cartela of projeto.trilhas.flatMap(({ textos }) => textos))
    if (cartela.clipe === antigo && donoDe(cartela)?.clipe?.id === id) cartela.clipe = id;
}
