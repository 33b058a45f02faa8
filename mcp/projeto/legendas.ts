// Which captions are a clip's own: the words that it says, and the ids that tie an agent's captions to it. The editor's
// split copies a clip's `id` to both halves.

import { acompanharFilme, criarDonoDeCartela } from '../../comum/cartelas.ts';
import {
  type ClipeNaTrilha,
  dividirClipeEm,
  podeDividir,
  repartirSom,
  vinculadosA,
} from '../../comum/clipes.ts';
import {
  type Clipe,
  emComum,
  fimDoClipe,
  MENOR_TRECHO,
  type Projeto,
  type Trecho,
  trechoDoClipe,
} from '../../comum/projeto.ts';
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

/**
 * Takes the words that a clip says out of an agent's captions, which are about to be made anew. The sound may say more than
 * its film shows. Counts the captions of which nothing remains.
 */
export function tirarLegendasDoClipe(projeto: Projeto, { trilha, clipe }: ClipeNaTrilha): number {
  repartirSom(projeto, trilha);
  const lugar = trechoDoClipe(clipe);
  // The halves of a film that was divided may share a sound. All sounds of a film go with it.
  const juntos = vinculadosA(projeto, [clipe]).filter(
    (um) =>
      (trilha.tipo === 'video' && um.trilha.tipo === 'audio') ||
      emComum(lugar, trechoDoClipe(um.clipe)) > MENOR_TRECHO,
  );
  const partes = new Map([[clipe, []], ...juntos.map((um) => [um.clipe, sobraDe(um, lugar)] as const)]);
  const seus = [...partes.keys()].map(trechoDoClipe);
  return comLegendasSoltas(projeto, () => {
    const levar = acompanharFilme(projeto, {
      falada: trilha,
      quais: (uma) => uma.origem === 'legenda' && seus.some((seu) => emComum(seu, uma) > 0),
    });
    return levar(partes);
  });
}

function sobraDe({ trilha, clipe }: ClipeNaTrilha, { inicio, fim }: Trecho): Clipe[] {
  if (trilha.tipo === 'video') return [];
  // It goes on behind the film, or begins before it.
  if (clipe.inicio > fim - MENOR_TRECHO || fimDoClipe(clipe) < inicio + MENOR_TRECHO) return [clipe];
  const [antes, depois] = [{ ...clipe }, { ...clipe }];
  if (podeDividir(antes, inicio)) dividirClipeEm(antes, inicio);
  return [
    ...(podeDividir(clipe, inicio) ? [antes] : []),
    ...(podeDividir(clipe, fim) ? [dividirClipeEm(depois, fim)] : []),
  ];
}
