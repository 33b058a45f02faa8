// What a card says, and from when on, once somebody has typed over its text.

import { comDitas, corrigirPalavras, ondeSeFala } from '../../comum/cartelas.ts';
import { segundoDoArquivo } from '../../comum/clipes.ts';
import { inteira } from '../../comum/legendas.ts';
import { arredondar } from '../../comum/numeros.ts';
import type { Cartela, Clipe, PalavraCronometrada } from '../../comum/projeto.ts';

/**
 * `antes` is the card before that. `vizinhas` are the words of the cards around it, timed like its own, and `clipes` play the
 * file that it was heard in.
 */
export function ditasPara(
  texto: string,
  antes: Cartela,
  { vizinhas, clipes }: { vizinhas: readonly PalavraCronometrada[]; clipes: readonly Clipe[] },
): Pick<Cartela, 'palavras' | '_ditas' | '_cedeu' | '_ouvidaAos'> {
  const { inicio, fim, palavras, _ditas, _cedeu, _ouvidaAos } = antes;
  const eram = { palavras, _ditas, _cedeu, ...(_ouvidaAos !== undefined && { _ouvidaAos }) };
  if (texto === antes.texto) return eram;
  const ditas = corrigirPalavras(antes, texto, vizinhas);
  if (!ditas) return { ...eram, ...comDitas(antes, null) };
  const toda = inteira(antes);
  // A word that was moved over from the card before is said before this one begins.
  const de = inicio + Math.min(0, ditas[0]!.de);
  const clipe = ondeSeFala(antes, clipes)?.clipe;
  const passo = clipe ? segundoDoArquivo(clipe, de) - segundoDoArquivo(clipe, toda.inicio) : 0;
  return {
    ...{ ...eram, ...comDitas(antes, ditas) },
    _cedeu: { inicio, fim, de, ate: toda.fim },
    ...(_ouvidaAos !== undefined && { _ouvidaAos: arredondar(_ouvidaAos + passo, 2) }),
  };
}
