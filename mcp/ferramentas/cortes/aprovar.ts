// The person approves items of the plan that they were shown. The film may have changed since: each item is then known by its
// file and its seconds there, and what has its id in a plan that is made now doesn't leave in its place.

import type { ItemDoPlano } from '../../../comum/api.ts';
import { MENOR_GANHO } from '../../../comum/pausas.ts';
import { chamada } from '../../chamada.ts';
import { avisos } from '../../projeto.ts';

/** The items of one file. A film that plays a file twice has them twice. */
type DoArquivo = { caminho: string; itens: ItemDoPlano[] };

/** `alvo` tells for which clips it was made, as the call named them. */
export type PlanoMostrado = { alvo: string; arquivos: DoArquivo[] };

type Pedido = { trilha?: string | number; clipe?: string | number };
type Aprovado = { aprovados: string[]; itens: ItemDoPlano[][]; aviso: string | undefined };

export function notarMostrado(pedido: Pedido, arquivos: DoArquivo[]): void {
  chamada().aoMostrar?.({ alvo: alvoDe(pedido), arquivos });
}

/** The ids that leave, and as much of the plan as it is now, for each of its files, as was shown under them. */
export function oAprovado(agora: readonly DoArquivo[], pedido: Pedido, pedidos: string[]): Aprovado {
  const todos = pedidos.length === 1 && pedidos[0] === 'todos';
  const mostrado = oMostrado(pedido, todos);
  const doPlano = (mostrado ?? agora).flatMap(({ itens }) => itens.map(({ id }) => id));
  const ids = todos ? doPlano : pedidos;
  const estranhos = ids.filter((id) => !doPlano.includes(id));
  if (estranhos.length)
    throw new Error(
      `ids que não estão no plano: ${estranhos.join(', ')} — os ids do plano são ${doPlano.join(', ') || '(nenhum: não há o que cortar)'}`,
    );
  if (!ids.length) throw new Error(semNadaNoPlano(agora));
  if (!mostrado) return { aprovados: ids, itens: agora.map(({ itens }) => itens), aviso: undefined };

  const itens = agora.map((arquivo, i) => aindaNele(arquivo, mostrado, vezDe(agora, i)));
  const ficaram = new Set(itens.flat().map(({ id }) => id));
  const [aprovados, foram] = [ids.filter((id) => ficaram.has(id)), ids.filter((id) => !ficaram.has(id))];
  if (!aprovados.length)
    throw new Error(
      `o filme mudou desde o plano, e nada do que foi aprovado (${ids.join(', ')}) está nele para cortar — peça o plano de novo, sem aprovados. Nada foi alterado.`,
    );
  const novos = agora.flatMap((arquivo) => arquivo.itens).length - itens.flat().length;
  return {
    aprovados,
    itens,
    aviso: avisos(
      !todos &&
        foram.length > 0 &&
        `o filme mudou desde o plano, e ${foram.join(', ')} já não está nele para cortar`,
      todos &&
        novos > 0 &&
        `o filme tem agora ${novos} trecho(s) que o plano não mostrava, e que ficaram: veja-os sem aprovados`,
    ),
  };
}

export function exigirAlgum(ids: readonly string[]): void {
  if (ids.length === 0)
    throw new Error('aprovados está vazio: nada a cortar. Passe os ids do plano ou ["todos"]');
}

/** All was approved of a plan that is empty. */
function semNadaNoPlano(agora: readonly DoArquivo[]): string {
  return agora.some(({ itens }) => itens.length)
    ? 'o plano mostrado não tinha o que cortar, e o filme mudou desde então — peça o plano de novo, sem aprovados. Nada foi alterado.'
    : 'não há o que cortar: a fala já está limpa. Nada foi alterado.';
}

/** Undefined where no plan was shown, or where all is approved of clips for which none was. */
function oMostrado(pedido: Pedido, todos: boolean): DoArquivo[] | undefined {
  const { mostrados = [] } = chamada();
  const dele = mostrados.findLast(({ alvo }) => alvo === alvoDe(pedido));
  return (dele ?? (todos ? undefined : mostrados.at(-1)))?.arquivos;
}

function aindaNele(
  { caminho, itens }: DoArquivo,
  mostrado: readonly DoArquivo[],
  vez: number,
): ItemDoPlano[] {
  const eram = mostrado.filter((outro) => outro.caminho === caminho)[vez]?.itens ?? [];
  return eram.flatMap((era) => itens.flatMap((item) => emComum(era, item) ?? []));
}

/** How often the plan has had this file before. */
function vezDe(arquivos: readonly DoArquivo[], i: number): number {
  return arquivos.slice(0, i).filter(({ caminho }) => caminho === arquivos[i]!.caminho).length;
}

function emComum(era: ItemDoPlano, agora: ItemDoPlano): ItemDoPlano | undefined {
  const [de, ate] = [Math.max(era.de, agora.de), Math.min(era.ate, agora.ate)];
  return era.tipo === agora.tipo && ate - de >= MENOR_GANHO ? { ...era, de, ate } : undefined;
}

function alvoDe({ trilha = '', clipe = '' }: Pedido): string {
  return `${trilha} ${clipe}`;
}
