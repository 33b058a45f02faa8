// What a cut leaves of the clips that are linked to the one that is cut.

import {
  type ClipeNaTrilha,
  type CorteEmPedacos,
  novosGrupos,
  pedacosComIdentidade,
  trechoNoArquivo,
} from '../clipes.ts';
import { arredondar } from '../numeros.ts';
import {
  type Clipe,
  duracaoNaTimeline,
  emAmbos,
  fimDoClipe,
  MENOR_TRECHO,
  type Projeto,
  type Trecho,
  trechoDoClipe,
} from '../projeto.ts';
import { QUASE } from './folgas.ts';

/** What a clip was cut into, and where the material of each piece began before. */
type Sobras = [cortado: Clipe, pedacos: Map<Clipe, number>];

/** A span of the timeline that stays, and the piece of the cut clip that it is played with. */
type Passagem = Trecho & { recuo: number; pedaco: number };

/** The linked clips keep the same moments of the timeline, and pieces that play together stay linked. */
export function cortarLigados(
  projeto: Pick<Projeto, 'trilhas'>,
  { clipe, corte, ligados }: { clipe: Clipe; corte: CorteEmPedacos; ligados: readonly ClipeNaTrilha[] },
): Sobras[] {
  const passagens = passagensDe(clipe, corte);
  const grupos = novosGrupos(projeto);
  const grupoDe = (pedaco: number): string | undefined => (pedaco ? grupos(pedaco) : clipe.grupo);
  const sobras = ligados.map(({ clipe: ligado }): Sobras => {
    const ficam = passagens
      .map((uma) => ({ ...uma, ...emAmbos(uma, trechoDoClipe(ligado)) }))
      .filter(({ inicio, fim }) => fim - inicio >= MENOR_TRECHO);
    const trechos = ficam.map((uma) => trechoNoArquivo(ligado, uma));
    const pedacos = pedacosComIdentidade(ligado, ligado.reverso ? trechos.toReversed() : trechos);
    for (const [i, { inicio, recuo, pedaco }] of ficam.entries()) {
      const grupo = grupoDe(pedaco);
      Object.assign(pedacos[i]!, { inicio: arredondar(inicio - recuo, 3), grupo });
      const par = corte.pedacos[pedaco];
      if (par) Object.assign(par, { grupo });
    }
    return [ligado, new Map(pedacos.map((pedaco, i) => [pedaco, ficam[i]!.inicio]))];
  });
  // What is heard or seen alone goes along with the piece before it.
  for (const [i, pedaco] of corte.pedacos.entries()) {
    const grupo = pedaco.grupo ?? corte.pedacos[i - 1]?.grupo;
    if (grupo) pedaco.grupo = grupo;
  }
  return sobras;
}

/** What stays of the timeline, before the clip and behind it too: a linked sound may begin earlier or last longer. */
function passagensDe(clipe: Clipe, { pedacos, lugaresAntigos }: CorteEmPedacos): Passagem[] {
  const passagens = pedacos.map((um, pedaco) => {
    const inicio = lugaresAntigos[pedaco]!;
    return { inicio, fim: inicio + duracaoNaTimeline(um), recuo: inicio - um.inicio, pedaco };
  });
  const [primeira, ultima, ultimo] = [passagens[0], passagens.at(-1), pedacos.at(-1)];
  const fim = fimDoClipe(clipe);
  if (primeira && primeira.inicio - clipe.inicio < QUASE) primeira.inicio = Number.NEGATIVE_INFINITY;
  else passagens.unshift({ inicio: Number.NEGATIVE_INFINITY, fim: clipe.inicio, recuo: 0, pedaco: 0 });
  if (ultima && fim - ultima.fim < QUASE) ultima.fim = Number.POSITIVE_INFINITY;
  else
    passagens.push({
      inicio: fim,
      fim: Number.POSITIVE_INFINITY,
      // Behind the last piece, wherever the next clip goes.
      recuo: fim - (ultimo ? fimDoClipe(ultimo) : clipe.inicio),
      pedaco: ultima?.pedaco ?? 0,
    });
  return passagens;
}
