// What the record-video dialog works out without the page: times, places and names.

import type { FonteDeGravacao } from '../../../comum/api.ts';
import { arredondar, numero } from '../../../comum/numeros.ts';
import { fimDoClipe, type Projeto } from '../../../comum/projeto.ts';

export const QGRAV = { formatarTempo, posicaoNoFim, descreverFonte };

/** 61.9 is "01:01". */
export function formatarTempo(segundos: unknown): string {
  const inteiros = Math.max(0, Math.floor(numero(segundos)));
  return [Math.floor(inteiros / 60), inteiros % 60].map((n) => String(n).padStart(2, '0')).join(':');
}

/** Where a new take lands: behind the last picture, as an imported film. A song may go on for longer. */
export function posicaoNoFim({ trilhas }: Pick<Projeto, 'trilhas'>): number {
  const clipes = trilhas.flatMap((trilha) => (trilha.tipo === 'audio' ? [] : trilha.clipes));
  const fins = clipes.map((clipe) => fimDoClipe({ ...clipe, inicio: numero(clipe.inicio) }));
  return arredondar(Math.max(0, ...fins), 3);
}

export function descreverFonte({ nome, celular }: Pick<FonteDeGravacao, 'nome' | 'celular'>): string {
  return celular ? `📱 ${nome}` : nome;
}

/** A browser's identification without its parenthesised details, short enough for one line. */
export function nomeDoAparelho(dispositivo: string): string {
  return dispositivo.replace(/\s*\([^)]*\)\s*/g, ' ').slice(0, 60);
}
