// Which captions are a clip's own: the words that it says, and the ids that tie an agent's captions to it. The editor's
// split copies a clip's `id` to both halves.

import { criarDonoDeCartela } from '../../comum/cartelas.ts';
import { vinculadosA } from '../../comum/clipes.ts';
import type { Clipe, Projeto } from '../../comum/projeto.ts';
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

/** For pieces of clips that were cut: the captions that each of them says become its own. */
export function renovarIdComLegendas(projeto: Projeto, pedacos: readonly Clipe[]): void {
  const antigos = new Set(pedacos.map(({ id }) => id));
  const novos = new Set(pedacos.map((pedaco) => renovarId(projeto, pedaco)));
  const donoDe = criarDonoDeCartela(projeto);
  for (const cartela of projeto.trilhas.flatMap(({ textos }) => textos)) {
    const id = cartela.clipe && antigos.has(cartela.clipe) && donoDe(cartela)?.clipe?.id;
    if (id && novos.has(id)) cartela.clipe = id;
  }
}
