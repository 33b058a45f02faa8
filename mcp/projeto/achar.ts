// Finds the track and the clip that an agent means, and the same clip again after slow work.

import { randomInt } from 'node:crypto';
import { basename } from 'node:path';
import { type ClipeNaTrilha, pedacosDe } from '../../comum/clipes.ts';
import { numero } from '../../comum/numeros.ts';
import { contem, trechoDoClipe } from '../../comum/projeto.ts';
import {
  type Cartela,
  type Clipe,
  novaTrilha,
  type Projeto,
  type TipoDeTrilha,
  type Trilha,
} from '../../motor/lib/filme/projeto.ts';
import { chamada } from '../chamada.ts';
import { clipeComoContado, clipesContados, itemContado, trilhaContada } from './contado.ts';
import { segundoDeAgora } from './segundos.ts';

/** By id or name, else by index, of whatever type it is. Without a reference, the first track of `tipo`. */
export function acharTrilha(projeto: Projeto, ref?: string | number, tipo: TipoDeTrilha = 'video'): Trilha {
  const { trilhas } = projeto;
  if (ref === undefined || ref === '') {
    const primeira = trilhas.find((trilha) => trilha.tipo === tipo);
    if (!primeira) throw new Error(`o projeto não tem trilha de ${tipo}`);
    return primeira;
  }
  const trilha = trilhaContada(projeto, ref);
  if (!trilha) throw new Error(`trilha não encontrada: ${ref}`);
  return trilha;
}

/** The first track of a type that takes something new; a project without one gets it as its last. */
export function garantirTrilha(projeto: Projeto, tipo: TipoDeTrilha): Trilha {
  const livre = projeto.trilhas.find((trilha) => trilha.tipo === tipo && !trilha.trancada);
  if (livre) return livre;
  const nova = novaTrilha(projeto, tipo);
  projeto.trilhas.push(nova);
  return nova;
}

/** The person locks what is done. Call it for each track on which a tool changes or adds something. */
export function exigirDestrancada({ nome, trancada }: Trilha): void {
  if (trancada)
    throw new Error(
      `a trilha "${nome}" está trancada, e o que está nela não muda — trabalhe noutra trilha, ou peça à pessoa que a destranque no editor (o cadeado). Nada foi alterado.`,
    );
}

/** To change it. Whoever only reads calls `verClipe`. */
export function acharClipe(trilha: Trilha, indice: string | number): Clipe {
  exigirDestrancada(trilha);
  return verClipe(trilha, indice);
}

export function verClipe(trilha: Trilha, indice: string | number): Clipe {
  const { id, nome, clipes } = trilha;
  const [clipe, outro] = clipesContados(trilha, numero(indice, -1));
  if (!clipe) throw new Error(`clipe ${indice} não existe na trilha ${id} (tem ${clipes.length})`);
  if (outro)
    throw new Error(
      `outra chamada, enviada junto com esta, pôs clipes na trilha "${nome}", e o índice ${indice} é agora de outro clipe. Veja na última resposta o índice do que quer mudar, e repita a chamada. Nada foi alterado.`,
    );
  return clipe;
}

/**
 * The clip to divide, and the second at which. Who names both means a moment of that clip, wherever it is seen by now, and also where
 * calls sent together have divided the clip already. Where its place may mean two clips, the second tells them apart.
 */
export function acharCorte(
  projeto: Projeto,
  { trilha: ref, clipe: indice, em }: { trilha?: string | number; clipe: string | number; em: number },
): ClipeNaTrilha & { em: number } {
  const trilha = acharTrilha(projeto, ref);
  exigirDestrancada(trilha);
  const contados = clipesContados(trilha, numero(indice, -1));
  const era = contados[0] && clipeComoContado(trilha, contados[0]);
  const { lido } = chamada().contado ?? {};
  const visto = lido && era && contem(trechoDoClipe(era), em);
  const agora = visto ? segundoDeAgora(lido.noTempo ?? lido.projeto, projeto, em) : em;
  const pedacos = visto ? trilha.clipes.filter(({ caminho }) => caminho === era.caminho) : [];
  const clipe = [...contados, ...pedacos].find((um) => contem(trechoDoClipe(um), agora));
  return { trilha, clipe: clipe ?? verClipe(trilha, indice), em: agora };
}

export function acharCartela(trilha: Trilha, indice: string | number): Cartela {
  exigirDestrancada(trilha);
  const { id, textos } = trilha;
  const cartela = itemContado(trilha, 'textos', numero(indice, -1));
  if (!cartela) throw new Error(`cartela ${indice} não existe na trilha ${id} (tem ${textos.length})`);
  return cartela;
}

/** What the `trilha` and `clipe` arguments of a call point at. */
export function acharAlvo(
  projeto: Projeto,
  args: { trilha?: string | number; clipe: string | number },
): ClipeNaTrilha {
  const trilha = acharTrilha(projeto, args.trilha);
  return { trilha, clipe: acharClipe(trilha, args.clipe) };
}

/** `acharImagem` for what is done to a whole track where no clip is named. */
export function acharImagens(
  projeto: Projeto,
  { trilha: ref, clipe }: { trilha?: string | number; clipe?: string | number },
): ClipeNaTrilha[] {
  const trilha = acharTrilha(projeto, ref);
  exigirImagem(trilha);
  exigirDestrancada(trilha);
  if (clipe !== undefined || !trilha.clipes.length)
    return [{ trilha, clipe: acharClipe(trilha, clipe ?? 0) }];
  return trilha.clipes.map((um) => ({ trilha, clipe: um }));
}

/** `acharAlvo` for what is done to a picture, which a sound doesn't have. */
export function acharImagem(...pedido: Parameters<typeof acharAlvo>): ClipeNaTrilha {
  const alvo = acharAlvo(...pedido);
  exigirImagem(alvo.trilha);
  return alvo;
}

export function exigirImagem({ tipo, nome }: Trilha): void {
  if (tipo === 'audio')
    throw new Error(
      `a trilha "${nome}" é de áudio, e um som não tem imagem — escolha uma trilha de vídeo. Nada foi alterado.`,
    );
}

/** The clip of an earlier reading as this project holds it now. Refuses when it is gone, or can't be told apart. */
export function reencontrar({ trilhas }: Projeto, antes: ClipeNaTrilha): ClipeNaTrilha {
  const { id, _id, caminho, entrada, saida, inicio } = antes.clipe;
  const todos = trilhas.flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })));
  const comId = todos.filter(({ clipe }) => id && clipe.id === id);
  const iguais = (comId.length ? comId : todos)
    .filter(({ trilha }) => mesmaTrilha(trilhas, antes.trilha, trilha))
    .filter(({ clipe }) => clipe.caminho === caminho && clipe.entrada === entrada && clipe.saida === saida);
  const achado = [
    comId,
    iguais,
    iguais.filter(({ clipe }) => _id && clipe._id === _id),
    iguais.filter(({ clipe }) => clipe.inicio === inicio),
  ].find((candidatos) => candidatos.length === 1)?.[0];
  if (achado) return achado;
  throw new Error(
    `o clipe de "${basename(caminho)}" foi removido ou dividido enquanto eu trabalhava — veja estado_projeto e tente de novo. Nada foi alterado.`,
  );
}

/** The same for work on all that a clip says: one that was divided meanwhile is all of its parts. */
export function reencontrarPedacos(projeto: Projeto, antes: Projeto, alvo: ClipeNaTrilha): ClipeNaTrilha[] {
  const { caminho, entrada, inicio } = alvo.clipe;
  const noLugar = projeto.trilhas
    .filter(({ tipo }) => tipo === alvo.trilha.tipo)
    .flatMap((trilha) => trilha.clipes.map((clipe) => ({ trilha, clipe })))
    .filter(({ clipe }) => clipe.caminho === caminho && clipe.entrada === entrada && clipe.inicio === inicio);
  const [unico, outro] = noLugar;
  return pedacosDe(projeto, unico && !outro ? unico : reencontrar(projeto, alvo), {
    era: alvo.clipe,
    antes: antes.trilhas.flatMap(({ clipes }) => clipes),
  });
}

export function reencontrarTrilha({ trilhas }: Projeto, antes: Trilha): Trilha {
  const trilha = trilhas.find((uma) => mesmaTrilha(trilhas, antes, uma));
  if (trilha) return trilha;
  throw new Error(`a trilha "${antes.nome}" foi removida enquanto eu trabalhava. Nada foi alterado.`);
}

/** The same for all clips of its track that play one of these files now. */
export function reencontrarArquivos(
  projeto: Projeto,
  alvo: ClipeNaTrilha,
  arquivos: readonly string[],
): ClipeNaTrilha[] {
  const trilha = projeto.trilhas.find((uma) => mesmaTrilha(projeto.trilhas, alvo.trilha, uma));
  const clipes = trilha?.clipes.filter(({ caminho }) => arquivos.includes(caminho)) ?? [];
  return trilha && clipes.length ? clipes.map((clipe) => ({ trilha, clipe })) : [reencontrar(projeto, alvo)];
}

/** A track written by hand without an id gets another one at each reading. */
function mesmaTrilha(trilhas: readonly Trilha[], antes: Trilha, trilha: Trilha): boolean {
  const campo = trilhas.some(({ id }) => id === antes.id) ? 'id' : 'nome';
  return trilha[campo] === antes[campo];
}

/** The id ties a clip to the captions that were made from it. */
export function novoIdClipe(): string {
  return `c${Array.from({ length: 8 }, () => randomInt(36).toString(36)).join('')}`;
}
