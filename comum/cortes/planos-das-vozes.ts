// To which shot each voice was laid. All others go on behind the voice before them, whatever is seen.

import { A_OLHO, FRESTA } from '../limites.ts';
import { fimDoClipe } from '../projeto/tempo.ts';
import type { Clipe } from '../projeto/tipos.ts';

type Plano = Pick<Clipe, 'inicio'>;

/** All clips of one voice, which a cut may have left in pieces. */
type Voz = readonly [Clipe, ...Clipe[]];

/**
 * The shots that begin with voices, by the first clip of each voice. Of voices that lie end to end, one that speaks on into
 * the middle of a shot makes all behind it a narration, and a narration begins with a shot only by chance:
 *
 *     film      | a  | b    | c    | d    | e    |
 *     voices    | 1  | 2    | 3       | 4 | 5  |        5 wasn't laid to e
 *
 * So does one to whose end the edit has just pulled its shot: `agora` are the shots after it.
 */
export function planosDasVozes(
  vozes: readonly Voz[],
  planos: readonly Plano[],
  agora: readonly Plano[] = [],
): ReadonlyMap<Clipe, Plano> {
  const seus = new Map<Clipe, Plano>();
  const narracao = new Set<Voz>();
  const fins = vozes.map((voz) => fimDoClipe(voz.at(-1)!));
  for (const voz of vozes) {
    const [clipe] = voz;
    const { inicio } = clipe;
    const antes = vozes[fins.findIndex((fim) => Math.abs(fim - inicio) < FRESTA)];
    const plano = planoEm(inicio, antes ? [...planos, ...agora] : planos);
    const continua = (uma: Voz): boolean =>
      narracao.has(uma) ||
      (plano
        ? agora.includes(plano)
        : planos.some((um) => uma[0].inicio + A_OLHO < um.inicio && um.inicio < inicio));
    if (antes && continua(antes)) narracao.add(voz);
    else if (plano) seus.set(clipe, plano);
  }
  return seus;
}

/** The shot that begins there, by eye. */
function planoEm(t: number, planos: readonly Plano[]): Plano | undefined {
  const longe = ({ inicio }: Plano): number => Math.abs(inicio - t);
  const [perto] = planos.filter((plano) => longe(plano) < A_OLHO).sort((a, b) => longe(a) - longe(b));
  return perto;
}
