// Parts speech into sentences, also where the transcription has no punctuation.

import { textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { intervalo, temPontoFinal } from '../palavras.ts';

export type Sentenca = { de: number; ate: number; palavras: PalavraCronometrada[]; texto: string };

/** Seconds. A longer pause ends a sentence, and so does a greater length. */
const MAIOR_PAUSA = 0.7;
const MAIOR_SENTENCA = 12;

export function sentencasDe(palavras: readonly PalavraCronometrada[]): Sentenca[] {
  const sentencas: Sentenca[] = [];
  let primeira = 0;
  for (const [i, palavra] of palavras.entries()) {
    const { de } = palavras[primeira]!;
    const seguinte = palavras[i + 1];
    const acaba =
      !seguinte ||
      temPontoFinal(palavra) ||
      intervalo(palavra.ate, seguinte.de) > MAIOR_PAUSA ||
      intervalo(de, palavra.ate) > MAIOR_SENTENCA;
    if (!acaba) continue;
    const ditas = palavras.slice(primeira, i + 1);
    sentencas.push({ de, ate: palavra.ate, palavras: ditas, texto: textoDe(ditas) });
    primeira = i + 1;
  }
  return sentencas;
}
