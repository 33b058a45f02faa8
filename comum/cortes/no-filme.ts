// What becomes of a film when only some stretches of one clip stay. Every tool that cuts by sound or by speech asks here, for
// a person and for an agent. Where each part of the answer is decided is told in ../cortes.ts.

import { acompanharFilme, type Fala, type Partes, riscadoNosCortes } from '../cartelas.ts';
import {
  type ClipeNaTrilha,
  type ComSom,
  type CorteEmPedacos,
  cortarEmPedacos,
  ligarGravadosJuntos,
  novoPlano,
  repartirSom,
  vinculadosA,
} from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  NOTAVEL,
  type Projeto,
  type Trecho,
  type Trilha,
  tempoParado,
} from '../projeto.ts';
import { passosDosOutros } from './assentar.ts';
import type { Posto } from './ceder.ts';
import { tirarSobreRiscadas } from './com-as-riscadas.ts';
import { type Fechamento, fecharFilme } from './fechamento.ts';
import { type Coisa, notarLacos, planosDe } from './lacos.ts';
import { cortarLigados } from './ligados.ts';
import { devolverAntesDeSair, devolverAntesDoCorte } from './na-pausa.ts';
import { type Pedacos, porNoLugar } from './no-lugar.ts';
import { papelNoFilme } from './papel.ts';

export type { Fala };

export type PedidoDeCorte = ClipeNaTrilha & {
  /** What stays, in seconds of the clip's file. */
  trechos: readonly Trecho[];
  /** What is said in that file, where it is known: the captions lose the words that go. */
  fala?: Fala | undefined;
  /** The next clip begins where the last piece ends, whatever transition or empty gap lay between them. */
  emendar?: boolean;
  /** Where the files beside it sound: what was recorded with the clip is cut along. */
  comSom?: ComSom | undefined;
};

export type CorteDoFilme = Pick<CorteEmPedacos, 'pedacos' | 'deslocamento'> & {
  /** What each clip that was cut has become, the linked ones too. */
  partes: Map<Clipe, Clipe[]>;
  /** Where the material of each clip that was made or moved began before. */
  lugaresAntigos: Map<Clipe, number>;
  /** Pictures of other tracks that go on over a cut, and by how many seconds each is behind the film then. */
  atravessam: Map<Clipe, number>;
};

/**
 * What is cut closes up, and all that begins over it or behind it keeps to the moment over which it began. Where that
 * moment was cut out, it begins at the cut:
 *
 *     film      | A: um ... dois ... três | B |          | um | dois | três | B |
 *     sound     | A ..................... | B |    ->    | A  | A    | A    | B |
 *     captions  [ UM    ][ DOIS ][ TRÊS   ][B ]          [ UM ][DOIS ][TRÊS ][B ]
 *     pictures              | mar    | sol    |                 | mar  | sol    |
 *     effect                     !                                   !
 *     song           |                          |          |                          |
 *
 * A song, a narration or a second camera goes on from where it began, over all later cuts. Nothing on a locked track moves;
 * whether the clip's own track is locked is for the caller to ask. Changes the project in place; null when no stretch lies
 * inside the clip's trim, and then nothing is changed.
 */
export function cortarNoFilme(projeto: Pick<Projeto, 'trilhas'>, pedido: PedidoDeCorte): CorteDoFilme | null {
  devolverAntesDoCorte(projeto, pedido, pedido.trechos);
  // All pieces have the name of the shot.
  if (pedido.trilha.tipo === 'video') pedido.clipe._plano ??= novoPlano();
  const emPedacos = cortarEmPedacos(pedido.clipe, pedido.trechos);
  return emPedacos && trocarPorPedacos(projeto, pedido, emPedacos);
}

/** The same where nothing of the clip stays. */
export function tirarDoFilme(
  projeto: Pick<Projeto, 'trilhas'>,
  pedido: Omit<PedidoDeCorte, 'trechos'>,
): CorteDoFilme {
  devolverAntesDeSair(projeto, pedido);
  const deslocamento = arredondar(-duracaoNaTimeline(pedido.clipe), 3);
  return trocarPorPedacos(projeto, pedido, { pedacos: [], deslocamento, lugaresAntigos: [] });
}

function trocarPorPedacos(
  projeto: Pick<Projeto, 'trilhas'>,
  pedido: Omit<PedidoDeCorte, 'trechos'>,
  emPedacos: CorteEmPedacos,
): CorteDoFilme {
  const { trilha, comSom } = pedido;
  repartirSom(projeto, trilha);
  if (comSom) ligarGravadosJuntos(projeto, [pedido], comSom);
  const levarCartelas = levandoCartelas(projeto, trilha, [pedido]);
  const { fechamento, partes, passos, coisas } = planejar(projeto, pedido, emPedacos);
  const lugares = porNoLugar(projeto, { partes, passos, fecham: fechamento.fecham });
  const pedacosDe = new Map([...partes].map(([um, pedacos]) => [um, [...pedacos.keys()]]));
  levarCartelas(pedacosDe);
  notarLacos(coisas, filmeDe(fechamento));
  return {
    pedacos: fechamento.corte.pedacos,
    deslocamento: fechamento.corte.deslocamento,
    partes: pedacosDe,
    lugaresAntigos: new Map(
      [...lugares].flatMap(([um, { inicio, cortado }]) =>
        cortado || um.inicio !== inicio ? [[um, inicio]] : [],
      ),
    ),
    atravessam: atravessamOCorte(projeto, fechamento, lugares),
  };
}

/**
 * Call it before clips of this track are cut, and the function that it returns with what became of them. What lies over struck
 * words alone is gone at once. A title over silent pictures keeps to the words under it, as long as some of that clip stays.
 */
export function levandoCartelas(
  projeto: Pick<Projeto, 'trilhas'>,
  trilha: Trilha,
  cortes: readonly (ClipeNaTrilha & Partial<PedidoDeCorte>)[],
): (partes: Partes) => void {
  const saem = new Set(cortes.flatMap(({ clipe, trechos }) => (trechos?.length ? [] : clipe)));
  const levarCartelas = acompanharFilme(projeto, { falada: trilha, levaTitulos: (voz) => !saem.has(voz) });
  tirarSobreRiscadas(projeto, cortes);
  const riscado = riscadoNosCortes(cortes);
  return (partes) => {
    levarCartelas(partes, riscado);
  };
}

/** All that is cut, with what takes its place, and how far all else goes. Nothing has moved yet. */
function planejar(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe, emendar = false }: Omit<PedidoDeCorte, 'trechos'>,
  emPedacos: CorteEmPedacos,
): { fechamento: Fechamento; partes: Pedacos; passos: Map<Clipe, number>; coisas: Coisa[] } {
  const juntos = vinculadosA(projeto, [clipe]);
  const ligados = juntos.filter((ligado) => ligado.trilha !== trilha);
  const fechamento = fecharFilme(projeto, emPedacos, { trilha, clipe, ligados, emendar });
  const { corte } = fechamento;
  const partes: Pedacos = new Map([
    [clipe, new Map(corte.pedacos.map((pedaco, i) => [pedaco, corte.lugaresAntigos[i]!]))],
    ...cortarLigados(projeto, { clipe, corte, ligados }),
  ]);
  // Nothing belongs to what lies over the film itself.
  const ehFilme = papelNoFilme(projeto, { trilha, clipe }) === 'filme';
  const planos = ehFilme ? [...fechamento.fecham].flatMap(planosDe) : [];
  const { passos, coisas } = passosDosOutros(projeto, { ...fechamento, planos }, partes);
  // What the same sound says behind its film goes along with the last piece.
  const grupo = corte.pedacos.at(-1)?.grupo;
  for (const um of juntos.filter((junto) => junto.trilha === trilha && junto.clipe.inicio > clipe.inicio))
    if (grupo) um.clipe.grupo = grupo;
  return { fechamento, partes, passos, coisas };
}

function filmeDe({ fecham }: Fechamento): Clipe[] {
  return [...fecham].flatMap(({ tipo, clipes }) => (tipo === 'video' ? clipes : []));
}

/** A second camera, or a film that lies over this one. A photo has no moments that could be missed. */
function atravessamOCorte(
  { trilhas }: Pick<Projeto, 'trilhas'>,
  { fecham, passoEm, emendas }: Fechamento,
  lugares: ReadonlyMap<Clipe, Posto>,
): Map<Clipe, number> {
  const outros = trilhas.flatMap((trilha) =>
    trilha.tipo === 'video' && !fecham.has(trilha) ? trilha.clipes : [],
  );
  return new Map(
    outros.flatMap((clipe) => {
      const { inicio, cortado } = lugares.get(clipe)!;
      const ultima = emendas.findLast((t) => t < inicio + duracaoNaTimeline(clipe)) ?? inicio;
      const atraso = passoEm(inicio) - passoEm(Math.max(inicio, ultima));
      return cortado || tempoParado(clipe) || atraso < NOTAVEL ? [] : [[clipe, atraso]];
    }),
  );
}
