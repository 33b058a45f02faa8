// Whether two recordings say the same, as two microphones in one room do.

import { agrupar } from '../agrupar.ts';
import { semPontuacao } from '../palavras.ts';
import type { Dita } from './abafadas.ts';

/** Seconds by which the same word is found apart in two recordings of one moment. */
const MESMO_MOMENTO = 0.5;
/** Of the same speech, more than this part reads alike: a distant microphone is misheard. */
const DITO = 0.3;

/** Whether these words are the ones that the film says at that moment, as far as another microphone hears the same. */
export function quemRepete(
  ditas: readonly Dita[],
): (palavras: readonly { texto: string; inicio: number }[]) => boolean {
  const iguais = agrupar(ditas, ({ palavra }) => semPontuacao(palavra.texto));
  const repete = ({ texto, inicio }: { texto: string; inicio: number }): boolean =>
    (iguais.get(semPontuacao(texto)) ?? []).some((dita) => Math.abs(dita.inicio - inicio) < MESMO_MOMENTO);
  return (palavras) => palavras.filter(repete).length > palavras.length * DITO;
}
