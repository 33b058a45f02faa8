// Small operations on the words of a reading, for scripts that use the engine as a library. Quobrin itself calls neither: its
// text screen cuts by `trechosLocais` (painel/texto/corte.ts), and searches with `acharPalavras` (comum/palavras.ts).

import { arredondar } from '../../../../comum/numeros.ts';
import { type Achado, acharPalavras } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import type { Trecho } from './fala.ts';

/**
 * The stretches to keep of a file when only the words marked in `manter` stay. The silence between two
 * kept neighbours stays with them: a breath is no cut.
 */
export function trechosDe(
  palavras: readonly PalavraCronometrada[],
  manter: readonly boolean[],
  { margem = 0.06, duracao = Number.POSITIVE_INFINITY }: { margem?: number; duracao?: number } = {},
): Trecho[] {
  const trechos: Trecho[] = [];
  for (const [i, palavra] of palavras.entries()) {
    if (!manter[i]) continue;
    const ate = Math.min(palavra.ate + margem, duracao);
    const ultimo = trechos.at(-1);
    if (ultimo && manter[i - 1]) ultimo.ate = ate;
    // Around a very short word that goes, the margins would play the same sound twice.
    else trechos.push({ de: Math.max(0, palavra.de - margem, ultimo?.ate ?? 0), ate });
  }
  return trechos
    .map(({ de, ate }) => ({ de: arredondar(de, 3), ate: arredondar(ate, 3) }))
    .filter(({ de, ate }) => ate - de > 0.08 + 1e-9);
}

/** Every place where words in a row hold the parts of the term, and when it is said. */
export function procurar(
  palavras: readonly PalavraCronometrada[],
  termo: string,
): (Achado & { tempo: number })[] {
  return acharPalavras(palavras, termo).map((achado) => ({ ...achado, tempo: palavras[achado.inicio]!.de }));
}
