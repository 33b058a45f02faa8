// Gathers timed words into caption cards of a given length, for scripts that use the engine as a library. Quobrin itself
// doesn't call it: its captions are made by `porPalavra` (comum/cartelas/da-fala.ts).

import { arredondar } from '../../../../comum/numeros.ts';
import { acabaFrase, textoDe } from '../../../../comum/palavras.ts';
import type { Cartela, PalavraCronometrada } from '../../../../comum/projeto.ts';

export type OpcoesDeCartelas = {
  /** On a card. */
  palavras?: number;
  /** Seconds, as `pausa`: a silence that long ends the card. */
  duracaoMaxima?: number;
  pausa?: number;
};

export function montarCartelas(
  ouvidas: readonly PalavraCronometrada[],
  { palavras = 3, duracaoMaxima = 3.2, pausa = 0.42 }: OpcoesDeCartelas = {},
): Pick<Cartela, 'texto' | 'inicio' | 'fim'>[] {
  const cabem = Math.max(1, palavras);
  const grupos: PalavraCronometrada[][] = [];
  for (const palavra of ouvidas) {
    const grupo = grupos.at(-1);
    const anterior = grupo?.at(-1);
    const continua =
      grupo &&
      anterior &&
      palavra.de - anterior.ate < pausa &&
      !acabaFrase(anterior.texto) &&
      grupo.length < cabem &&
      palavra.ate - grupo[0]!.de < duracaoMaxima;
    if (continua) grupo.push(palavra);
    else grupos.push([palavra]);
  }
  return recolherSozinhas(grupos, duracaoMaxima + 0.6).map((grupo) => ({
    texto: textoDe(grupo),
    inicio: arredondar(grupo[0]!.de, 2),
    fim: arredondar(grupo.at(-1)!.ate, 2),
  }));
}

/** A word alone on its card flashes by: it joins the card before when that is near enough. */
function recolherSozinhas(grupos: PalavraCronometrada[][], duracaoMaxima: number): PalavraCronometrada[][] {
  for (let i = grupos.length - 1; i > 0; i--) {
    const grupo = grupos[i]!;
    const antes = grupos[i - 1]!;
    const perto = grupo[0]!.de - antes.at(-1)!.ate < 0.3;
    const cabe = grupo[0]!.ate - antes[0]!.de <= duracaoMaxima;
    if (grupo.length === 1 && perto && cabe) antes.push(...grupos.splice(i, 1).flat());
  }
  return grupos;
}
