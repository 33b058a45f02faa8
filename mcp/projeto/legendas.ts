// Which captions are a clip's own: the words that it says, and the ids that tie an agent's captions to it. The editor's
// split copies a clip's `id` to both halves.

import { acompanharFilme, criarDonoDeCartela, ehLegenda } from '../../comum/cartelas.ts';
import { type Cartela, type Clipe, fimDoClipe, type Projeto } from '../../comum/projeto.ts';
import { type ClipeNaTrilha, repartirSom, vinculadosA } from '../../comum/vinculos.ts';
import { novoIdClipe } from './achar.ts';
import { comLegendasSoltas } from './cartelas.ts';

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

/**
 * Takes the words of a clip out of its captions, and counts those of which nothing remains. A film and its separated
 * sound share theirs. Call it while the clip is still in its track.
 */
export function tirarFalaDoClipe(
  projeto: Projeto,
  { trilha, clipe }: ClipeNaTrilha,
  quais: (cartela: Cartela) => boolean = ehLegenda,
): number {
  repartirSom(projeto, trilha);
  const partes = [clipe, ...vinculadosA(projeto, [clipe]).map((junto) => junto.clipe)];
  const sobre = ({ inicio, fim }: Cartela): boolean =>
    partes.some((parte) => parte.inicio < fim && fimDoClipe(parte) > inicio);
  return comLegendasSoltas(projeto, () => {
    const semPartes = new Map(partes.map((parte) => [parte, []]));
    return acompanharFilme(projeto, { falada: trilha, quais: (uma) => quais(uma) && sobre(uma) })(semPartes);
  });
}
