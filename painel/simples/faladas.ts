// Which captions of a file a clip of it shows.

import { cartelasNoClipe } from '../../comum/cartelas.ts';
import type { Clipe, PalavraCronometrada } from '../../comum/projeto.ts';

type Falada = { inicio: number; fim: number; palavras?: PalavraCronometrada[] | null };

/**
 * Those that are spoken in it, at their place on the timeline. The middle of what is said decides, so that a word
 * at a cut shows once, and one that was cut out not at all.
 */
export function faladasNoClipe<C extends Falada>(fala: readonly C[], clipe: Clipe): C[] {
  const { entrada, saida } = clipe;
  const ditas = fala.filter((cartela) => {
    const meio = meioDaFala(cartela);
    return meio >= entrada && meio <= (saida ?? meio);
  });
  return cartelasNoClipe(ditas, clipe);
}

/** A card waits through a pause for the next word: its own middle may lie in the pause that was cut out. */
function meioDaFala({ inicio, fim, palavras }: Falada): number {
  const [primeira, ultima] = [palavras?.[0], palavras?.at(-1)];
  return inicio + (primeira && ultima ? primeira.de + ultima.ate : fim - inicio) / 2;
}
