// What one spoken phrase holds: words of the vocabulary, numbers, a time.

import type { Lista } from '../vocabularios.ts';
import { palavrasDe, posicao, tem, tira } from './texto.ts';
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

/** The first number that is no article: "acelera um pouco" names no speed, and "grava um áudio" no volume. */
export function quantidade({ texto, voc }: Frase): number | undefined {
  const enchimentos = voc.listas.encher.filter((palavra) => !voc.num.has(palavra));
  const semArtigos = palavrasDe(tira(texto, enchimentos, voc)).filter((palavra, i, todas) => {
    const seguinte = todas[i + 1];
    return !voc.listas.encher.includes(palavra) || !seguinte || voc.num.has(seguinte);
  });
  return numeros({ texto: semArtigos.join(' '), voc })[0];
}

/** In seconds: "1:20", "um minuto e vinte" and "80" are the same time. */
export function tempo(frase: Frase): number | undefined {
  const relogio = /(\d{1,2}):(\d{2})(?!\d)/.exec(frase.texto);
  if (relogio) return Number(relogio[1]) * 60 + Number(relogio[2]);
  // The "segundo" of "vai para o segundo 30" is the unit, and not the number 2.
  const semUnidade = numeros({ ...frase, texto: tira(frase.texto, frase.voc.listas.seg, frase.voc) });
  const [primeiro, segundo = 0] = semUnidade.length > 0 ? semUnidade : numeros(frase);
  if (primeiro === undefined || !diz(frase, 'min')) return primeiro;
  return primeiro * 60 + (segundo < 60 ? segundo : 0);
}
