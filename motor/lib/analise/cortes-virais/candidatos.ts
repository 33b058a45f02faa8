// Every stretch of a talk that has the length asked for. None begins or ends inside a word.

import { limitar } from '../../../../comum/numeros.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { intervalo } from '../palavras.ts';
import type { Sentenca } from './sentencas.ts';

/** Seconds that a cut may last, both included; with `duracao`, as close to that as the words allow. */
export type Janela = {
  minDur: number;
  maxDur: number;
  duracao: number | null;
  /** How much of the film has been played by a second of the file: what it leaves out makes no cut longer. */
  relogio?: (t: number) => number;
};

/** It names its words by their places in the talk: an hour has tens of thousands of candidates. */
export type Candidato = {
  de: number;
  ate: number;
  primeira: number;
  ultima: number;
  /** The last word of its first sentence, or of all if that sentence goes on behind it. */
  fimDaAbertura: number;
  /** How many of its two ends lie inside a sentence. */
  pontasSoltas: number;
};

/** Seconds by which a cut may miss an exact length. */
export const TOLERANCIA_DURACAO = 0.3;
export const EPSILON = 1e-9;

/** Seconds that a cut takes of the gap beside a word, at most. After a gap this long, an end sounds natural. */
const FOLGA = 0.12;
/** Seconds of the pause after its last word that a cut keeps: a word's last sound dies away behind its time. */
const RESPIRO = 0.25;
/** Seconds that an end keeps clear of the next word. */
const ANTES_DA_SEGUINTE = 0.02;

export function candidatosPorSentenca(
  sentencas: readonly Sentenca[],
  { minDur, maxDur, relogio = igual }: Janela,
): Candidato[] {
  const fins = ultimasPalavras(sentencas);
  const candidatos: Candidato[] = [];
  for (const [i, { de }] of sentencas.entries()) {
    const comeco = { de, primeira: (fins[i - 1] ?? -1) + 1, fimDaAbertura: fins[i]! };
    for (let j = i; j < sentencas.length; j++) {
      const { ate, continua } = sentencas[j]!;
      const dura = relogio(ate) - relogio(de);
      if (dura > maxDur) break;
      const pontasSoltas = Number(sentencas[i - 1]?.continua ?? false) + Number(continua);
      if (dura >= minDur) candidatos.push({ ...comeco, ate, ultima: fins[j]!, pontasSoltas });
    }
  }
  return candidatos;
}

export function candidatosPorPalavra(
  palavras: readonly PalavraCronometrada[],
  sentencas: readonly Sentenca[],
  { minDur, maxDur, duracao, relogio = igual }: Janela,
): Candidato[] {
  const ultimas = ultimasPalavras(sentencas);
  const fins = new Set(ultimas.filter((_, i) => !sentencas[i]!.continua));
  const fimDaSentenca = sentencas.flatMap(({ palavras }, i) => palavras.map(() => ultimas[i]!));
  const saidas = palavras.map((palavra, j) => saidaDe(palavra, palavras[j + 1], fins.has(j)));
  return palavras.flatMap((palavra, primeira) => {
    const de = Math.max(0, palavra.de - folgaEm(palavra.de - (palavras[primeira - 1]?.ate ?? 0)));
    const possiveis: number[] = [];
    const comeca = relogio(de);
    for (let j = primeira; j < saidas.length; j++) {
      const dura = relogio(saidas[j]!.ate) - comeca;
      if (dura > maxDur + EPSILON) break;
      if (dura >= minDur - EPSILON) possiveis.push(j);
    }
    const naturais = possiveis.filter((j) => saidas[j]!.natural);
    const abreSentenca = primeira === 0 || fins.has(primeira - 1);

    return (naturais.length ? naturais : possiveis).map((ultima) => {
      const { ate, cedo, tarde } = saidas[ultima]!;
      const exato = duracao !== null && de + duracao >= cedo && de + duracao <= tarde;
      const pontasSoltas = Number(!abreSentenca) + Number(!fins.has(ultima));
      const fimDaAbertura = Math.min(ultima, fimDaSentenca[primeira]!);
      return { de, ate: exato ? de + duracao : ate, primeira, ultima, fimDaAbertura, pontasSoltas };
    });
  });
}

/**
 * The cut with some of the pauses beside it: right at its words, the last one sounds torn off. The other half of a pause
 * belongs to the neighbour. One of an exact length has what it needs.
 */
export function comRespiro<C extends Candidato>(
  candidato: C,
  palavras: readonly PalavraCronometrada[],
  { maxDur, duracao, relogio = igual }: Janela,
  fimDoSom: number,
): C {
  if (duracao !== null) return candidato;
  const { primeira, ultima } = candidato;
  const [inicio, fim] = [palavras[primeira]!.de, palavras[ultima]!.ate];
  const seguinte = palavras[ultima + 1];
  const sobra = seguinte ? (seguinte.de - fim) / 2 : fimDoSom - fim;
  const de = Math.min(candidato.de, inicio - folgaEm(inicio - (palavras[primeira - 1]?.ate ?? 0)));
  const ate = Math.min(fim + RESPIRO, fim + sobra);
  const demais = Math.max(0, relogio(ate) - relogio(de) - maxDur);
  return { ...candidato, de, ate: Math.max(candidato.ate, ate - demais) };
}

function igual(t: number): number {
  return t;
}

/** The place in the talk of each sentence's last word. */
function ultimasPalavras(sentencas: readonly Sentenca[]): number[] {
  let ditas = 0;
  return sentencas.map(({ palavras }) => {
    ditas += palavras.length;
    return ditas - 1;
  });
}

/** A cut after this word ends at `ate`; for an exact length it may end from `cedo` to `tarde`. */
function saidaDe(palavra: PalavraCronometrada, seguinte: PalavraCronometrada | undefined, fecha: boolean) {
  const cedo = palavra.ate;
  if (!seguinte) return { ate: cedo + FOLGA, cedo, tarde: cedo + 2 * FOLGA, natural: true };
  const pausa = intervalo(cedo, seguinte.de);
  const tarde = seguinte.de - ANTES_DA_SEGUINTE;
  return { ate: cedo + folgaEm(pausa), cedo, tarde, natural: fecha || pausa >= FOLGA };
}

/** Never more than half of the gap: the other half belongs to the neighbour. */
function folgaEm(pausa: number): number {
  return limitar(pausa / 2, 0, FOLGA);
}
