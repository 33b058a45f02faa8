// What a card says when, whether it is drawn word by word or as a whole.

import { arredondar } from '../numeros.ts';
import type { Trecho } from '../projeto/tempo.ts';
import type { Cartela, PalavraCronometrada } from '../projeto/tipos.ts';

type ComDitas = Partial<Pick<Cartela, 'palavras' | '_ditas'>>;

/** Seconds. Opening a project drops words without length. */
export const MENOR_PALAVRA = 0.01;

/** Timed from the card's start. None in a card that somebody typed, or that came without times. */
export function ditasDe({ palavras, _ditas }: ComDitas): PalavraCronometrada[] {
  return palavras ?? _ditas ?? [];
}

/** Whether it is a text in the look of a caption, as a copied one: of its words none was heard, in whatever file. */
export function soEscrita(cartela: ComDitas & Pick<Cartela, '_ouvidaEm'>): boolean {
  const ditas = ditasDe(cartela);
  return !cartela._ouvidaEm && ditas.length > 0 && ditas.every(({ posta }) => posta);
}

export type DitaNoTempo = Trecho & Omit<PalavraCronometrada, 'de' | 'ate'>;

/** The same, timed as the card itself is. */
export function ditasNoTempo(cartela: ComDitas & Pick<Cartela, 'inicio'>): DitaNoTempo[] {
  const { inicio } = cartela;
  return ditasDe(cartela).map(({ de, ate, ...dita }) => ({
    ...dita,
    inicio: inicio + de,
    fim: inicio + ate,
  }));
}

/**
 * Each said word with what was typed beside it, and with the rest of what somebody wrote in its place, which ends its time. What was
 * typed may have taken some of the next word's.
 */
export function comAsSuas<D extends Trecho & Pick<PalavraCronometrada, 'posta' | 'ouvida'>>(
  ditas: readonly D[],
): { dita: D; suas: D[]; fim: number }[] {
  const comecos = ditas.flatMap(({ posta, ouvida }, i) => (posta || (i && ouvida === '') ? [] : i));
  return comecos.map((i, n) => {
    const suas = ditas.slice(n && i, comecos[n + 1]);
    return { dita: ditas[i]!, suas, fim: suas.findLast(({ posta }) => !posta)!.fim };
  });
}

/** What all of them say, timed as the cards are. */
export function palavrasNasCartelas(
  cartelas: readonly (ComDitas & Pick<Cartela, 'inicio'>)[],
): PalavraCronometrada[] {
  return cartelas.flatMap(ditasNoTempo).map(({ inicio: de, fim: ate, ...dita }) => ({ ...dita, de, ate }));
}

/** While each of its words is said. Without any, all of its time. A caption may stay until the next one begins. */
export function falasDe(cartela: ComDitas & Trecho): Trecho[] {
  return ditasDe(cartela).length ? ditasNoTempo(cartela) : [cartela];
}

/** From each word until the next one begins: together, all of the card's time. */
export function vezesDe(cartela: ComDitas & Trecho): Trecho[] {
  const comecos = ditasNoTempo(cartela).map(({ inicio }) => inicio);
  const cortes = [cartela.inicio, ...comecos.slice(1), cartela.fim];
  return cortes.slice(1).map((fim, i) => ({ inicio: cortes[i]!, fim }));
}

/** What is kept of a word that gets other times, or another text. */
export function marcasDe({
  posta,
  calou,
  ouvida,
  aos,
}: Partial<PalavraCronometrada>): Partial<PalavraCronometrada> {
  return {
    ...(posta && { posta }),
    ...(calou && { calou }),
    ...(ouvida !== undefined && { ouvida }),
    ...(aos && { aos }),
  };
}

/** Whether somebody wrote it, or may have. Captions in capitals write what was heard in these. */
export function foiEscrita({ texto, ouvida }: Pick<PalavraCronometrada, 'texto' | 'ouvida'>): boolean {
  return ouvida === undefined || (texto !== ouvida && texto !== ouvida.toUpperCase());
}

/** The same words, said when they were, timed from a start that is so much later. */
export function emOutroInicio(ditas: readonly PalavraCronometrada[], depois: number): PalavraCronometrada[] {
  const noNovo = (t: number): number => arredondar(t - depois, 3);
  return ditas.map((dita) => ({ ...dita, de: noNovo(dita.de), ate: noNovo(dita.ate) }));
}

/** With a length, however short. */
export function comDuracao<D extends Pick<PalavraCronometrada, 'de' | 'ate'>>(dita: D): D {
  return { ...dita, ate: Math.max(dita.ate, arredondar(dita.de + MENOR_PALAVRA, 3)) };
}

/** The fields that hold these words in a card that is drawn like this one. */
export function comDitas(cartela: ComDitas, ditas: PalavraCronometrada[] | null): ComDitas {
  const { palavras, _ditas } = cartela;
  return _ditas && !palavras ? { palavras: null, _ditas: ditas ?? undefined } : { palavras: ditas };
}

/**
 * Which of a card's words stay when those stay that `fica` tells. What somebody typed belongs to the word before it, or else
 * to the next one. It also goes with a word beside it that was `riscada`: half of a correction would be left.
 */
export function queFicam<D extends Pick<PalavraCronometrada, 'posta'>>(
  ditas: readonly D[],
  fica: (dita: D, i: number) => boolean,
  riscada: (dita: D, i: number) => boolean = () => false,
): boolean[] {
  return comPostas(
    ditas,
    ditas.map((dita, i) => dita.posta === true || fica(dita, i)),
  ).map((fica, i) => fica && !(ditas[i]!.posta && vizinhasDe(ditas, i).some((j) => riscada(ditas[j]!, j))));
}

/** With what `de` says of the word that it belongs to, for each that somebody has typed. */
export function comPostas<D>(ditas: readonly Pick<PalavraCronometrada, 'posta'>[], de: readonly D[]): D[] {
  return de.map((um, i) => (ditas[i]?.posta ? de[vizinhasDe(ditas, i)[0] ?? i]! : um));
}

/** The said words on either side of a typed one. */
function vizinhasDe(ditas: readonly Pick<PalavraCronometrada, 'posta'>[], i: number): number[] {
  const ouvida = ({ posta }: Pick<PalavraCronometrada, 'posta'>): boolean => !posta;
  return [
    ditas.slice(0, i).findLastIndex(ouvida),
    ditas.findIndex((dita, j) => j > i && ouvida(dita)),
  ].filter((j) => j >= 0);
}
