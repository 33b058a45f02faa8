// What one spoken phrase holds: words of the vocabulary, numbers, a time.

import type { Lista } from '../vocabularios.ts';
import { palavrasDe, posicao, tem } from './texto.ts';
import type { Vocabulario } from './vocabulario.ts';

/** The text is normalised. */
export type Frase = { texto: string; voc: Vocabulario };

/** Whether a phrase of any of the lists was said. */
export function diz({ texto, voc }: Frase, ...listas: Lista[]): boolean {
  return listas.some((lista) => tem(texto, voc.listas[lista], voc));
}

/** At most so many words, or so many characters in Japanese, Korean and Chinese. */
export function curta({ texto, voc }: Frase, palavras: number, caracteres: number): boolean {
  return voc.cjk ? texto.length <= caracteres : palavrasDe(texto).length <= palavras;
}

/** In the order in which they were said. Of a number word only the first occurrence counts. */
export function numeros({ texto, voc }: Frase): number[] {
  const achados = [...texto.matchAll(/\d+(?:\.\d+)?/g)].map((um) => ({
    onde: um.index,
    valor: Number(um[0]),
  }));
  for (const [palavra, valor] of voc.num) {
    const onde = posicao(texto, palavra, voc);
    if (onde < 0) continue;
    const comeco = voc.cjk ? onde : Math.max(0, onde - 1);
    // The "十" of "二十" and the "dua" of "dua puluh" belong to a number that has been read.
    if (achados.every((outro) => Math.abs(outro.onde - comeco) >= 2)) achados.push({ onde, valor });
  }
  return achados.sort((a, b) => a.onde - b.onde).map(({ valor }) => valor);
}

/** In seconds: "1:20", "um minuto e vinte" and "80" are the same time. */
export function tempo(frase: Frase): number | undefined {
  const relogio = /(\d{1,2}):(\d{2})(?!\d)/.exec(frase.texto);
  if (relogio) return Number(relogio[1]) * 60 + Number(relogio[2]);
  const [primeiro, segundo = 0] = numeros(frase);
  if (primeiro === undefined || !diz(frase, 'min')) return primeiro;
  return primeiro * 60 + (segundo < 60 ? segundo : 0);
}
