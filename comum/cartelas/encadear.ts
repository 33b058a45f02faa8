// Word-by-word captions as they follow one another on the screen.

import { arredondar, ENCOSTADO } from '../numeros.ts';
import { acabaFrase, juntarPalavras, palavrasDe } from '../palavras.ts';
import { porInicio } from '../projeto/normalizar.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { emOutroInicio } from './ditas.ts';
import { partirCartela } from './texto.ts';

type Falada = Parameters<typeof partirCartela>[0] & Partial<Pick<Cartela, '_ouvidaEm'>>;

/** Seconds. Across a shorter pause a caption waits for the next one, so that the screen is never empty. */
export const PAUSA_DA_LEGENDA = 1.5;
/** Seconds. For want of time or room, words are put on one card only across a shorter pause: it would tell too early. */
export const PAUSA_CURTA = 0.3;
/** Seconds. Nobody can read what stands for less. */
const RELAMPAGO = 0.12;
/** Whoever wants single words still reads so many of the shortest ones at a time. */
const VARIAS = 3;

/**
 * In order of time, each until the next one begins. One that would only flash by shares the card after it, or the card
 * before it where it ends a sentence; then it may leave a single word over for the next, which gets another. Cards that
 * aren't word-by-word captions stay as they are.
 *
 *     | I |  SAW  |IT.|  SO   |   ->   | I |  SAW IT.  |  SO   |
 */
export function encadear<C extends Falada>(cartelas: readonly C[]): C[] {
  const lista = cartelas.map((cartela) => ({ ...cartela })).sort(porInicio);
  fecharVaos(lista);
  for (let i = 0; i < lista.length; ) {
    const pares = relampago(lista[i]!) ? [i, i - 1].filter((j) => encostam(lista[j], lista[j + 1])) : [];
    const par = pares.find((j) => !acabaFrase(lista[j]!.texto)) ?? pares[0];
    if (par === undefined) i++;
    else {
      lista.splice(par, 2, juntas(lista[par]!, lista[par + 1]!));
      i = par;
    }
  }
  for (let i = 1; i < lista.length; i++) {
    const partes = cede(lista[i - 1]!, lista[i]!);
    if (!partes) continue;
    const corte = arredondar(partes[1].inicio, 2);
    lista.splice(i - 1, 2, { ...partes[0], fim: corte }, { ...juntas(partes[1], lista[i]!), inicio: corte });
  }
  const maior = Math.max(0, ...cartelas.map(({ palavras }) => palavras?.length ?? 0));
  return lista.flatMap((cartela) => comAte(maior > 1 ? maior : VARIAS, cartela));
}

/** Shares the words of several cards that have become one out again, so that none has more than somebody has chosen. */
function comAte<C extends Falada>(quantas: number, cartela: C): C[] {
  const ditas = cartela.palavras ?? [];
  if (ditas.length <= quantas) return [cartela];
  const primeiras = ditas.slice(0, Math.ceil(ditas.length / Math.ceil(ditas.length / quantas)));
  const partes = partirCartela(cartela, primeiras.flatMap(({ texto }) => palavrasDe(texto)).length);
  return partes ? [partes[0], ...comAte(quantas, partes[1])] : [cartela];
}

/** Has each word-by-word caption wait for the next one, unless there is a pause. The cards are changed in place. */
export function fecharVaos(cartelas: readonly Falada[]): void {
  const emOrdem = cartelas.toSorted(porInicio);
  for (const [i, cartela] of emOrdem.entries())
    if (espera(cartela, emOrdem[i + 1])) cartela.fim = emOrdem[i + 1]!.inicio;
}

/** Whether the card would still stand when the next one begins, if nobody had taken one out between them. */
function espera(cartela: Falada, proxima: Falada | undefined): boolean {
  if (!cartela.palavras || !proxima?.palavras || cartela.fim >= proxima.inicio) return false;
  return pausa(cartela, proxima) <= PAUSA_DA_LEGENDA;
}

function pausa({ inicio, palavras }: Falada, proxima: Falada): number {
  return arredondar(proxima.inicio - inicio - palavras!.at(-1)!.ate, 3);
}

function relampago({ inicio, fim, palavras }: Falada): boolean {
  return Boolean(palavras) && arredondar(fim - inicio, 3) < RELAMPAGO;
}

/** Whether they may share a card: each card follows the film of one file. */
function encostam(a: Falada | undefined, b: Falada | undefined): boolean {
  if (!a?.palavras || !b?.palavras || a._ouvidaEm !== b._ouvidaEm) return false;
  return Math.abs(b.inicio - a.fim) <= ENCOSTADO;
}

/** The card without its last word, and that word, if the next one says a single word of the same sentence. */
function cede<C extends Falada>(cartela: C, proxima: C): [C, C] | null {
  if (!encostam(cartela, proxima) || proxima.palavras!.length > 1 || cartela.palavras!.length < 3)
    return null;
  if (acabaFrase(cartela.texto) || pausa(cartela, proxima) > PAUSA_CURTA) return null;
  const { texto, de } = cartela.palavras!.at(-1)!;
  // A timed word may be a term of several.
  const antes = palavrasDe(cartela.texto).length - palavrasDe(texto).length;
  return de >= RELAMPAGO ? partirCartela(cartela, antes) : null;
}

function juntas<C extends Falada>(a: C, b: C): C {
  const dali = emOutroInicio(b.palavras!, a.inicio - b.inicio);
  const texto = juntarPalavras([a, b].flatMap((cartela) => palavrasDe(cartela.texto)));
  return { ...a, texto, fim: b.fim, palavras: [...a.palavras!, ...dali] };
}
