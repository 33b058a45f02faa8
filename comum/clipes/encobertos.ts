// Which clips of a track the film doesn't show, because another one of the track lies there. Of two, the one that starts
// first is seen until its end:
//
//   track   |     A     |
//                  |     B      |
//   film    |     A     |   B   |

import { FRESTA } from '../limites.ts';
import { porInicio } from '../projeto/normalizar.ts';
import { CLIPE_PADRAO } from '../projeto/padroes.ts';
import { fimDoClipe, type Trecho } from '../projeto/tempo.ts';
import type { Clipe, Trilha } from '../projeto/tipos.ts';
import { duracaoQueCabe, temTransicao } from '../transicoes.ts';
import { pedacosJuntos } from './juntar-divididos.ts';

/** A clip that is hidden from its start until the second `ate`, by the one whose pieces are `por`. */
export type Encoberto = { clipe: Clipe; ate: number; por: readonly Clipe[] };

/** A clip with all that splits alone have made of it. */
type Inteiro = Trecho & { pedacos: readonly Clipe[] };

/** Those that are hidden for longer than a transition takes, which shows both clips. */
export function encobertosNaTrilha({ clipes }: Pick<Trilha, 'clipes'>): Encoberto[] {
  return sobrepostos(clipes).flatMap((juntos) => {
    const encobertos: Encoberto[] = [];
    let visto: Inteiro | undefined;
    for (const pedacos of pedacosJuntos({ clipes: juntos })) {
      const inteiro = { pedacos, inicio: pedacos[0].inicio, fim: fimDoClipe(pedacos.at(-1)!) };
      if (visto) encobertos.push(...encobertosPor(visto, inteiro));
      if (!visto || inteiro.fim > visto.fim) visto = inteiro;
    }
    return encobertos;
  });
}

function encobertosPor(visto: Inteiro, { pedacos, inicio, fim }: Inteiro): Encoberto[] {
  const dura = fim - inicio;
  const ultimo = visto.pedacos.at(-1)!;
  // An overlap becomes a transition by itself, also where a clip was put on the start of another one.
  const passa = temTransicao(ultimo) && inicio > visto.inicio + FRESTA;
  const passagem = passa ? duracaoQueCabe(ultimo.transicaoDuracao, visto.fim - visto.inicio, dura) : 0;
  // Nothing passes into a clip that ends behind the one before.
  const ate = fim <= visto.fim ? fim : visto.fim - passagem;
  if (ate - inicio <= duracaoQueCabe(CLIPE_PADRAO.transicaoDuracao, dura)) return [];
  return pedacos
    .filter((clipe) => clipe.inicio < ate)
    .map((clipe) => ({ clipe, ate: Math.min(ate, fimDoClipe(clipe)), por: visto.pedacos }));
}

/**
 * The clips that lie over each other, together, with the one before and the one behind them, which may be pieces of theirs.
 * Only these are joined: a talk may lie in thousands of pieces, and the timeline asks at every paint.
 */
function sobrepostos(clipes: readonly Clipe[]): Clipe[][] {
  const emOrdem = clipes.toSorted(porInicio);
  const grupos: Clipe[][] = [];
  let [primeiro, fim] = [0, Number.NEGATIVE_INFINITY];
  const fechar = (seguinte: number): void => {
    if (seguinte - primeiro > 1) grupos.push(emOrdem.slice(Math.max(0, primeiro - 1), seguinte + 1));
    primeiro = seguinte;
  };
  for (const [i, clipe] of emOrdem.entries()) {
    if (clipe.inicio >= fim - FRESTA) fechar(i);
    fim = Math.max(fim, fimDoClipe(clipe));
  }
  fechar(emOrdem.length);
  return grupos;
}
