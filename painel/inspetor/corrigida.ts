// What a card says, and from when on, once somebody has typed over its text.

import { anotarEscrita, comDitas, corrigirPalavras, segundoDitoEm } from '../../comum/cartelas.ts';
import { inteira } from '../../comum/legendas.ts';
import type { Cartela, PalavraCronometrada, Projeto } from '../../comum/projeto.ts';

type Campos = Pick<Cartela, 'palavras' | '_ditas' | '_cedeu' | '_ouvidaAos'>;
type Filme = Pick<Projeto, 'trilhas' | '_escritas'>;

/** By the card before the visit to its field: what the project held then, and what the last key has made of it. */
const visitas = new WeakMap<Cartela, Record<'eram' | 'sao', Projeto['_escritas']>>();

/**
 * `antes` is the card as the visit to its field began, and `vizinhas` are the words of the cards around it, timed like its own. The
 * project remembers what was corrected since.
 */
export function ditasPara(
  texto: string,
  antes: Cartela,
  vizinhas: readonly PalavraCronometrada[],
  projeto: Filme,
): Campos {
  const campos = camposPara(texto, antes, vizinhas, projeto);
  const visita = visitas.get(antes);
  const eram = visita && visita.sao === projeto._escritas ? visita.eram : projeto._escritas;
  if (eram) projeto._escritas = eram;
  else delete projeto._escritas;
  anotarEscrita(projeto, antes, { ...antes, ...campos, texto });
  visitas.set(antes, { eram, sao: projeto._escritas });
  return campos;
}

/** The same, without noting anything. */
export function camposPara(
  texto: string,
  antes: Cartela,
  vizinhas: readonly PalavraCronometrada[],
  projeto: Filme,
): Campos {
  const { inicio, fim, palavras, _ditas, _cedeu, _ouvidaAos } = antes;
  const eram = { palavras, _ditas, _cedeu, ...(_ouvidaAos !== undefined && { _ouvidaAos }) };
  if (texto === antes.texto) return eram;
  const ditas = corrigirPalavras(antes, texto, vizinhas);
  if (!ditas) return { ...eram, ...comDitas(antes, null) };
  // A word that was moved over from the card before is said before this one begins.
  const de = inicio + Math.min(0, ditas[0]!.de);
  const aos = _ouvidaAos === undefined ? undefined : segundoDitoEm(projeto, antes, de);
  return {
    ...eram,
    ...comDitas(antes, ditas),
    _cedeu: { inicio, fim, de, ate: inteira(antes).fim },
    ...(aos !== undefined && { _ouvidaAos: aos }),
  };
}
