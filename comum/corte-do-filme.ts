// What becomes of a film when only some stretches of one clip stay. Every tool that cuts by sound or by speech asks
// here, for a person and for an agent: whoever wants to change what a cut takes along changes this file.

import { acompanharFilme, type Fala, riscadoEm } from './cartelas.ts';
import { cortarLigados } from './corte-do-filme/ligados.ts';
import { envelopeSemTrechos } from './envelope.ts';
import { arredondar } from './numeros.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  emComum,
  fimDoClipe,
  PARTE_DA_TRANSICAO,
  type Projeto,
  porInicio,
  type Trecho,
  type Trilha,
  trechoDoClipe,
} from './projeto.ts';
import { type CorteEmPedacos, cortarEmPedacos, vaosFechados } from './trechos.ts';
import { type ClipeNaTrilha, falasSemFilme, repartirSom, vinculadosA } from './vinculos.ts';

export type { Fala };

export type PedidoDeCorte = ClipeNaTrilha & {
  /** What stays, in seconds of the clip's file. */
  trechos: readonly Trecho[];
  /** What is said in that file, where it is known: the captions lose the words that go. */
  fala?: Fala | undefined;
  /** The next clip begins where the last piece ends, whatever gap or transition lay between them. */
  emendar?: boolean;
};

export type CorteDoFilme = Pick<CorteEmPedacos, 'pedacos' | 'deslocamento'> & {
  /** What each clip that was cut has become, the linked ones too. */
  partes: Map<Clipe, Clipe[]>;
  /** Where the material of each clip that was made or moved began before. */
  lugaresAntigos: Map<Clipe, number>;
};

/** Seconds that rounding may put between a clip and the cut behind it. */
const QUASE = 0.002;

/**
 *     film      | A: um ... dois ... três | B |          | um | dois | três | B |
 *     sound     | A ..................... | B |    ->    | A  | A    | A    | B |
 *     captions  [ UM    ][ DOIS ][ TRÊS   ][B ]          [ UM ][DOIS ][TRÊS ][B ]
 *
 * Changes the project in place; null when no stretch lies inside the clip's trim, and then nothing is changed. Music and
 * other tracks stay, and so do locked ones; whether the clip's own track is locked is for the caller to ask.
 */
export function cortarNoFilme(projeto: Pick<Projeto, 'trilhas'>, pedido: PedidoDeCorte): CorteDoFilme | null {
  const emPedacos = cortarEmPedacos(pedido.clipe, pedido.trechos);
  return emPedacos && trocarPorPedacos(projeto, pedido, emPedacos);
}

/** The same where nothing of the clip stays. */
export function tirarDoFilme(
  projeto: Pick<Projeto, 'trilhas'>,
  pedido: Omit<PedidoDeCorte, 'trechos'>,
): CorteDoFilme {
  const deslocamento = arredondar(-duracaoNaTimeline(pedido.clipe), 3);
  return trocarPorPedacos(projeto, pedido, { pedacos: [], deslocamento, lugaresAntigos: [] });
}

function trocarPorPedacos(
  projeto: Pick<Projeto, 'trilhas'>,
  { trilha, clipe, fala, emendar = false }: Omit<PedidoDeCorte, 'trechos'>,
  emPedacos: CorteEmPedacos,
): CorteDoFilme {
  repartirSom(projeto, trilha);
  const juntos = vinculadosA(projeto, [clipe]);
  const ligados = juntos.filter((ligado) => ligado.trilha !== trilha);
  // Cut by way of its separated sound, a film closes up as if it had been cut itself.
  const filme =
    trilha.tipo === 'audio' &&
    ligados.find(
      (ligado) =>
        ligado.trilha.tipo === 'video' && emComum(trechoDoClipe(ligado.clipe), trechoDoClipe(clipe)) > QUASE,
    );
  const fecham = filme ? [{ trilha, clipe }, filme] : [{ trilha, clipe }];
  const trilhasQueFecham = new Set(fecham.map((lugar) => lugar.trilha));
  const seguintes = fecham.flatMap((lugar) =>
    lugar.trilha.clipes.filter(
      (um) => um.inicio > lugar.clipe.inicio && !ligados.some((ligado) => ligado.clipe === um),
    ),
  );
  const seguinte = seguintes.toSorted(porInicio)[0];
  const corte = seguinte ? comOSeguinte(emPedacos, { clipe, ligados, seguinte, emendar }) : emPedacos;
  // Under a transition the next clip has begun, and what stands there moves with it.
  const fim = Math.min(fimDoClipe(clipe), seguinte?.inicio ?? Number.POSITIVE_INFINITY);
  const vaos = vaosFechados(corte, emendar && seguinte ? seguinte.inicio : fim);

  // All that is cut or moves, with what takes its place and the second at which each of these began before.
  const lugares = new Map([
    [clipe, new Map(corte.pedacos.map((pedaco, i) => [pedaco, corte.lugaresAntigos[i]!]))],
    ...cortarLigados(projeto, { clipe, corte, ligados }),
  ]);
  // What the same sound says behind its film goes along with the last piece.
  const grupo = corte.pedacos.at(-1)?.grupo;
  for (const um of juntos.filter((junto) => junto.trilha === trilha && junto.clipe.inicio > clipe.inicio))
    if (grupo) um.clipe.grupo = grupo;
  const companheiros = vinculadosA(projeto, seguintes).filter((lugar) => !trilhasQueFecham.has(lugar.trilha));
  const falas = falasSemFilme(projeto).filter(({ inicio }) => inicio > fimDoClipe(clipe) - QUASE);
  for (const um of [...seguintes, ...companheiros.map((lugar) => lugar.clipe), ...falas])
    if (!lugares.has(um)) lugares.set(um, new Map([[um, um.inicio]]));

  const levarCartelas = acompanharFilme(projeto, { falada: trilha });
  const pedacosDe = new Map<Clipe, Clipe[]>();
  for (const [um, pedacos] of lugares)
    if (pedacos.has(um)) um.inicio = Math.max(0, arredondar(um.inicio + corte.deslocamento, 3));
    else pedacosDe.set(um, [...pedacos.keys()]);
  for (const uma of projeto.trilhas) {
    if (!uma.clipes.some((um) => lugares.has(um))) continue;
    if (trilhasQueFecham.has(uma) || seguemTodos(uma, vaos[0], lugares))
      uma.envelope &&= envelopeSemTrechos(uma.envelope, vaos);
    uma.clipes = uma.clipes.flatMap((um) => pedacosDe.get(um) ?? um).sort(porInicio);
  }
  levarCartelas(pedacosDe, fala ? riscadoEm(fala) : () => false);
  const lugaresAntigos = new Map([...lugares.values()].flatMap((pedacos) => [...pedacos]));
  return { pedacos: corte.pedacos, deslocamento: corte.deslocamento, partes: pedacosDe, lugaresAntigos };
}

/** With `emendar`, the cut's shift joins the next clip on. Else that one keeps its distance, as far as it can. */
function comOSeguinte(
  corte: CorteEmPedacos,
  {
    clipe,
    ligados,
    seguinte,
    emendar,
  }: { clipe: Clipe; ligados: readonly ClipeNaTrilha[]; seguinte: Clipe; emendar: boolean },
): CorteEmPedacos {
  const ultimo = corte.pedacos.at(-1);
  const sobreposto = fimDoClipe(clipe) - seguinte.inicio;
  const cabe = ultimo
    ? PARTE_DA_TRANSICAO * Math.min(duracaoNaTimeline(ultimo), duracaoNaTimeline(seguinte))
    : 0;
  if (!emendar && sobreposto <= cabe) return corte;
  // A sound that outlasts its film is heard to its end first.
  const sobra = Math.max(0, ...ligados.map((ligado) => fimDoClipe(ligado.clipe) - fimDoClipe(clipe)));
  const fim = ultimo ? fimDoClipe(ultimo) : clipe.inicio;
  const deslocamento = fim + (emendar ? sobra : -cabe) - seguinte.inicio;
  return { ...corte, deslocamento: arredondar(deslocamento, 3) };
}

/** Whether all that the track plays after this moment goes along: its volume line then does too. */
function seguemTodos(
  { clipes }: Trilha,
  vao: Trecho | undefined,
  tocados: ReadonlyMap<Clipe, unknown>,
): boolean {
  return clipes.every((clipe) => tocados.has(clipe) || !vao || fimDoClipe(clipe) <= vao.inicio + QUASE);
}
