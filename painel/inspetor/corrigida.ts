// What a card says, and from when on, once somebody has typed over its text.

import { comDitas, corrigirPalavras, segundoDitoEm } from '../../comum/cartelas.ts';
import { inteira } from '../../comum/legendas.ts';
import type { Cartela, PalavraCronometrada, Projeto } from '../../comum/projeto.ts';

/** `antes` is the card before that, and `vizinhas` are the words of the cards around it, timed like its own. */
export function ditasPara(
  texto: string,
  antes: Cartela,
  vizinhas: readonly PalavraCronometrada[],
  projeto: Pick<Projeto, 'trilhas'>,
): Pick<Cartela, 'palavras' | '_ditas' | '_cedeu' | '_ouvidaAos'> {
  const { inicio, fim, palavras, _ditas, _cedeu, _ouvidaAos } = antes;
  const eram = { palavras, _ditas, _cedeu, ...(_ouvidaAos !== undefined && { _ouvidaAos }) };
  if (texto === antes.texto) return eram;
  const ditas = corrigirPalavras(antes, texto, vizinhas);
  if (!ditas) return { ...eram, ...comDitas(antes, null) };
  // A word that was moved over from the card before is said before this one begins.
  const de = inicio + Math.min(0, ditas[0]!.de);
  const aos = _ouvidaAos === undefined ? undefined : segundoDitoEm(projeto, antes, de);
  return {
    ...{ ...eram, ...comDitas(antes, ditas) },
    _cedeu: { inicio, fim, de, ate: inteira(antes).fim },
    ...(aos !== undefined && { _ouvidaAos: aos }),
  };
}
