// Parts speech into sentences, also where the transcription has no punctuation.

import { textoDe } from '../../../../comum/palavras.ts';
import type { PalavraCronometrada } from '../../../../comum/projeto/tipos.ts';
import { intervalo, temPontoFinal } from '../palavras.ts';

export type Sentenca = {
  de: number;
  ate: number;
  palavras: PalavraCronometrada[];
  texto: string;
  /** It was only too long: what is said goes on in the next one. */
  continua: boolean;
};

/** Seconds. A longer pause ends a sentence, and so does a greater length, after a comma if there is one. */
const MAIOR_PAUSA = 0.7;
const MAIOR_SENTENCA = 12;
const VIRGULA = /[,;:，、；：]$/;

export function sentencasDe(palavras: readonly PalavraCronometrada[]): Sentenca[] {
  const sentencas: Sentenca[] = [];
  let primeira = 0;
  for (let i = 0; i < palavras.length; i++) {
    const { de } = palavras[primeira]!;
    const [palavra, seguinte] = [palavras[i]!, palavras[i + 1]];
    const acaba = !seguinte || temPontoFinal(palavra) || intervalo(palavra.ate, seguinte.de) > MAIOR_PAUSA;
    if (!acaba && intervalo(de, palavra.ate) <= MAIOR_SENTENCA) continue;
    const ateAqui = palavras.slice(primeira, i + 1);
    const virgula = acaba ? -1 : ateAqui.findLastIndex(({ texto }) => VIRGULA.test(texto));
    const ditas = virgula < 0 ? ateAqui : ateAqui.slice(0, virgula + 1);
    sentencas.push({ de, ate: ditas.at(-1)!.ate, palavras: ditas, texto: textoDe(ditas), continua: !acaba });
    primeira += ditas.length;
    i = primeira - 1;
  }
  return sentencas;
}
