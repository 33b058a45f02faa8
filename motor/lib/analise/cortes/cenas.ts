// Where the picture of a film changes to another scene.

import { resolve } from 'node:path';
import type { Cenas } from '../../../../comum/api.ts';
import { arredondar, limitar, numero } from '../../../../comum/numeros.ts';
import type { Trecho } from '../../../../comum/projeto.ts';
import { rodar } from '../../programas/ff.ts';
import { duracaoDe } from '../relatorio.ts';
import { emMilesimos } from './trechos.ts';

export type OpcoesDeCenas = {
  /** From 0 to 100; what is no number counts as 12. */
  limiar?: unknown;
  signal?: AbortSignal | undefined;
};

/** Seconds. A scene has to be longer than this; a flash is two changes in a row. */
const MENOR_CENA = 0.4;

/** A file that can't be read has no scenes. Fails only when ffmpeg can't be started or is stopped. */
export async function cenas(arquivo: string, { limiar, signal }: OpcoesDeCenas = {}): Promise<Cenas> {
  const filtro = `scdet=threshold=${limitar(numero(limiar, 12), 0, 100)}`;
  const args = ['-nostats', '-v', 'info', '-i', resolve(arquivo), '-an', '-vf', filtro, '-f', 'null', '-'];
  const fim = await rodar(args, signal && { signal });
  if (fim.error || fim.signal)
    throw fim.error ?? new Error('a procura de cenas foi interrompida — tente de novo');
  return lerCenas(fim.stderr);
}

export function lerCenas(relatorio: string): Cenas {
  const mudancas = relatorio.matchAll(/lavfi\.scd\.time: ([\d.]+)/g);
  const cortes = Array.from(mudancas, ([, tempo]) => arredondar(Number(tempo), 3));
  const duracao = duracaoDe(relatorio);
  const trechos: Trecho[] = [];
  for (const fim of duracao === null ? cortes : [...cortes, duracao]) {
    const inicio = trechos.at(-1)?.fim ?? 0;
    if (arredondar(fim - inicio, 3) > MENOR_CENA) trechos.push(emMilesimos({ inicio, fim }));
  }
  return { cortes, trechos, duracao };
}
