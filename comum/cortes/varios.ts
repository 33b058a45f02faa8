// Cuts many clips of a film at once: all pieces of a talk that say a struck word, or all takes that have pauses.

import { repartirSom, trechosNoAparo } from '../clipes.ts';
import { type Clipe, duracaoBruta, type Projeto, type Trilha } from '../projeto.ts';
import { QUASE } from './folgas.ts';
import {
  type CorteDoFilme,
  cortarNoFilme,
  levandoCartelas,
  type PedidoDeCorte,
  tirarDoFilme,
} from './no-filme.ts';

/**
 * As one cut after the other, but a clip of which no stretch is to stay goes whole. The cards follow the film once, at the
 * end: behind each of hundreds of cuts, that would take half a minute.
 */
export function cortarVariosNoFilme(
  projeto: Pick<Projeto, 'trilhas'>,
  pedidos: readonly PedidoDeCorte[],
): CorteDoFilme[] {
  const cortes: CorteDoFilme[] = [];
  for (const trilha of new Set(pedidos.map((pedido) => pedido.trilha))) {
    const partes = somarPartes(cortes);
    const dela = pedidos.filter((pedido) => pedido.trilha === trilha);
    cortes.push(
      ...cortarNaTrilha(
        projeto,
        trilha,
        dela.flatMap((pedido) => nosPedacos(pedido, partes)),
      ),
    );
  }
  return cortes;
}

/** Two people may be struck in two microphones. The second is in pieces then, which lose what they still play of it. */
function nosPedacos(pedido: PedidoDeCorte, partes: ReadonlyMap<Clipe, Clipe[]>): PedidoDeCorte[] {
  const pedacos = partes.get(pedido.clipe);
  if (!pedacos) return [pedido];
  return pedacos.flatMap((clipe) => {
    const trechos = trechosNoAparo(clipe, pedido.trechos);
    const fica = trechos.reduce((soma, { inicio, fim }) => soma + fim - inicio, 0);
    return fica > duracaoBruta(clipe) - QUASE ? [] : { ...pedido, clipe, trechos };
  });
}

function cortarNaTrilha(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  pedidos: readonly PedidoDeCorte[],
): CorteDoFilme[] {
  // Each cut would do so, when the cards are already followed.
  repartirSom({ trilhas }, trilha);
  const levarCartelas = levandoCartelas({ trilhas }, trilha, pedidos);
  const semCartelas = { trilhas: trilhas.filter(({ tipo }) => tipo !== 'texto') };
  const cortes: CorteDoFilme[] = [];
  for (const { fala, ...pedido } of pedidos) {
    // A linked clip may have been cut with one before it.
    if (!trilha.clipes.includes(pedido.clipe)) continue;
    const corte = pedido.trechos.length
      ? cortarNoFilme(semCartelas, pedido)
      : tirarDoFilme(semCartelas, pedido);
    if (corte) cortes.push(corte);
  }
  levarCartelas(somarPartes(cortes));
  return cortes;
}

/** What each clip has become in the end: the sound of a film may be cut several times. */
function somarPartes(cortes: readonly CorteDoFilme[]): Map<Clipe, Clipe[]> {
  const soma = new Map<Clipe, Clipe[]>();
  const inteiros = new Map<Clipe, Clipe>();
  for (const [cortado, pedacos] of cortes.flatMap(({ partes }) => [...partes])) {
    const inteiro = inteiros.get(cortado) ?? cortado;
    soma.set(
      inteiro,
      (soma.get(inteiro) ?? [cortado]).flatMap((um) => (um === cortado ? pedacos : um)),
    );
    for (const pedaco of pedacos) inteiros.set(pedaco, inteiro);
  }
  return soma;
}
