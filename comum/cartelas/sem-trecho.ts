// What taking spans of time out of the timeline does to the cards that stand there.

import { arredondar } from '../numeros.ts';
import { TOLERANCIA, type Trecho } from '../projeto/tempo.ts';
import type { Cartela } from '../projeto/tipos.ts';
import { textoSoCom } from './texto.ts';

const MENOR_CARTELA = 0.1;
const PALAVRA_VAZIA = 0.01;

/** What remains of the card, which is changed in place. */
export function cartelaSemTrecho(cartela: Cartela, trecho: Trecho): Cartela | null {
  if (acabaAntes(cartela.fim, trecho)) return cartela;
  const tempos = { inicio: mapear(cartela.inicio, trecho), fim: mapear(cartela.fim, trecho) };
  if (cartela.inicio >= trecho.fim - TOLERANCIA) return Object.assign(cartela, tempos);
  if (tempos.fim - tempos.inicio < MENOR_CARTELA - TOLERANCIA) return null;
  if (!cartela.palavras?.length) return Object.assign(cartela, tempos);

  const naCartela = (t: number): number => arredondar(mapear(cartela.inicio + t, trecho) - tempos.inicio, 3);
  const palavras = cartela.palavras.map((palavra) => ({
    ...palavra,
    de: naCartela(palavra.de),
    ate: naCartela(palavra.ate),
  }));
  const ficam = palavras.map(({ de, ate }) => ate - de > PALAVRA_VAZIA + TOLERANCIA);
  if (!ficam.includes(true)) return null;
  if (ficam.includes(false)) cartela.texto = textoSoCom(cartela.texto, palavras, ficam);
  return Object.assign(cartela, tempos, { palavras: palavras.filter((_, i) => ficam[i]) });
}

export function acabaAntes(fim: number, { inicio }: Trecho): boolean {
  return fim <= inicio + TOLERANCIA;
}

/** Where a moment stands once the span is gone; those inside it all fall on its start. */
export function mapear(t: number, { inicio, fim }: Trecho): number {
  return arredondar(t <= inicio ? t : Math.max(inicio, t - (fim - inicio)), 3);
}
