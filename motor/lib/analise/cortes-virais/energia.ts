// How loud a file is from moment to moment.

import { nivelDe, ouvirInteiro } from '../relatorio.ts';

/** The momentary loudness `m`, in LUFS, about every 100 ms and in time order. */
export type Curva = readonly { t: number; m: number }[];

export async function curvaDeEnergia(arquivo: string, signal?: AbortSignal): Promise<Curva> {
  const { stderr } = await ouvirInteiro({ filtros: ['ebur128'] }, arquivo, signal && { signal });
  const linhas = stderr.matchAll(/\bt: *([\d.]+) +TARGET:.*?\bM: *(\S+)/g);
  return Array.from(linhas, ([, t, m = '']) => ({ t: Number(t), m: nivelDe(m) }));
}

/** The levels from `de` to `ate`, both included. Found by bisection: thousands of candidates ask. */
export function niveisEntre(curva: Curva, de: number, ate: number): number[] {
  let primeiro = 0;
  for (let teto = curva.length; primeiro < teto; ) {
    const meio = (primeiro + teto) >> 1;
    if (curva[meio]!.t < de) primeiro = meio + 1;
    else teto = meio;
  }
  const niveis: number[] = [];
  for (let i = primeiro; i < curva.length && curva[i]!.t <= ate; i++) niveis.push(curva[i]!.m);
  return niveis;
}
