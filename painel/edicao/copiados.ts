// What the clipboard holds of the selected clips, and how it goes back into a film.

import { legendasSoDe, porEm, revezarLegendas } from '../../comum/cartelas.ts';
import { type ClipeNaTrilha, copiaDoClipe, novoPlano, novosGrupos } from '../../comum/clipes.ts';
import { comOsSeus, durarComoAntes, esperarVez } from '../../comum/cortes.ts';
import { ajustarCrossfades } from '../../comum/crossfades.ts';
import { arredondar } from '../../comum/numeros.ts';
import { type Cartela, type Clipe, type Projeto, porInicio, type Trilha } from '../../comum/projeto.ts';
import { copiar } from '../../comum/registro.ts';
import { APP, type Copiado } from '../app/estado.ts';
import { adicionarTrilhaSilenciosa } from '../trilhas/novas.ts';

export function copiadosDe(lugares: readonly ClipeNaTrilha[], base = comecoDe(lugares)): Copiado[] {
  return lugares.map(({ trilha, clipe }) => {
    const copia = copiaDoClipe(clipe);
    // One that passes into the next clip needn't last longer for that where it is pasted alone.
    if (!lugares.some((um) => um.trilha === trilha && um.clipe.inicio > clipe.inicio)) {
      durarComoAntes(copia);
      delete copia._escolhidaEm;
    }
    return {
      tipo: trilha.tipo === 'video' ? 'video' : 'audio',
      trilha: trilha.id,
      deslocamento: clipe.inicio - base,
      clipe: copia,
    };
  });
}

/** For clips that are about to be cut out in Simple mode: with all that goes along, their captions and titles too. */
export function recortadosDe(projeto: Pick<Projeto, 'trilhas'>, alvos: readonly ClipeNaTrilha[]): Copiado[] {
  const [presos, livres] = [true, false].map((um) => alvos.filter(({ trilha }) => trilha.trancada === um));
  const { clipes: saem, titulos } = comOsSeus(projeto, livres!, APP.ripple);
  const legendas = legendasSoDe(
    projeto,
    saem.map(({ clipe }) => clipe),
  );
  const base = comecoDe(alvos);
  return [
    ...copiadosDe([...presos!, ...saem], base),
    ...[...legendas, ...titulos].map(({ trilha: { id }, cartela }): Copiado => {
      return { tipo: 'texto', trilha: id, deslocamento: cartela.inicio - base, cartela };
    }),
  ];
}

/** Over whatever stands there. Clips that were linked are linked among themselves only. Answers the new clips. */
export function colarEm(
  projeto: Pick<Projeto, 'trilhas'>,
  copiados: readonly Copiado[],
  t: number,
): ClipeNaTrilha[] {
  const grupos = novosGrupos(projeto);
  const planos = new Map(
    copiados.flatMap((um) =>
      um.tipo !== 'texto' && um.clipe._plano ? [[um.clipe._plano, novoPlano()]] : [],
    ),
  );
  const colados: ClipeNaTrilha[] = [];
  for (const copiado of copiados) {
    const destino = destinoDe(projeto, copiado);
    const inicio = arredondar(Math.max(0, t + copiado.deslocamento), 3);
    if (copiado.tipo === 'texto') {
      const cartela = noPlanoNovo(copiar(copiado.cartela), planos);
      porEm(cartela, inicio, inicio + cartela.fim - cartela.inicio);
      destino.textos.push(cartela);
      continue;
    }
    const clipe = noPlanoNovo(copiaDoClipe(copiado.clipe), planos);
    if (clipe._plano) clipe._plano = planos.get(clipe._plano)!;
    if (clipe.grupo) clipe.grupo = grupos(clipe.grupo);
    clipe.inicio = inicio;
    destino.clipes.push(clipe);
    colados.push({ trilha: destino, clipe });
  }
  for (const trilha of new Set(colados.map((um) => um.trilha))) {
    trilha.clipes.sort(porInicio);
    ajustarCrossfades(trilha);
  }
  if (APP.modo === 'simples') esperarVez(projeto, colados);
  // The last caption before them may have stood until the next one, over a gap.
  if (copiados.some(({ tipo }) => tipo === 'texto')) revezarLegendas(projeto);
  return colados;
}

/** What lay over a shot that is pasted along belongs to that copy. */
function noPlanoNovo<Item extends Clipe | Cartela>(item: Item, planos: ReadonlyMap<string, string>): Item {
  const { _laco } = item;
  if (_laco) _laco.plano = planos.get(_laco.plano) ?? _laco.plano;
  return item;
}

function comecoDe(lugares: readonly ClipeNaTrilha[]): number {
  return Math.min(...lugares.map(({ clipe }) => clipe.inicio));
}

function destinoDe({ trilhas }: Pick<Projeto, 'trilhas'>, { tipo, trilha: origem }: Copiado): Trilha {
  const abertas = trilhas.filter((trilha) => trilha.tipo === tipo && !trilha.trancada);
  return abertas.find(({ id }) => id === origem) ?? abertas[0] ?? adicionarTrilhaSilenciosa(tipo);
}
