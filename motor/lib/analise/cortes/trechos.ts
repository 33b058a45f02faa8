// The stretches of a file that stay when its silences go.

import { arredondar } from '../../../../comum/numeros.ts';
import { MENOR_MANTIDO } from '../../../../comum/pausas.ts';
import type { Trecho } from '../../../../comum/projeto.ts';

/** Seconds. A cut that removes less is only a jump in the picture. */
const MENOR_SALTO = 0.04;

/** Each stretch keeps `margem` seconds of the silence on both sides. A file that is all silence stays whole. */
export function entreSilencios(silencios: readonly Trecho[], duracao: number, margem: number): Trecho[] {
  const trechos: Trecho[] = [];
  let cursor = 0;
  const ficaAte = (fim: number): Trecho => ({ inicio: Math.max(0, cursor - margem), fim });
  for (const silencio of silencios) {
    if (silencio.fim - silencio.inicio - 2 * margem < MENOR_SALTO) continue;
    const trecho = ficaAte(Math.min(duracao, silencio.inicio + margem));
    if (trecho.fim - trecho.inicio > MENOR_MANTIDO) trechos.push(trecho);
    cursor = silencio.fim;
  }
  if (duracao - cursor > MENOR_MANTIDO) trechos.push(ficaAte(duracao));
  return (trechos.length ? trechos : [{ inicio: 0, fim: duracao }]).map(emMilesimos);
}

export function emMilesimos({ inicio, fim }: Trecho): Trecho {
  return { inicio: arredondar(inicio, 3), fim: arredondar(fim, 3) };
}
