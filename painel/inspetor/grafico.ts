// Where the lines and marks of one property's graph lie, in a drawing area of 300 by 120 units.

import { type Campo, chavesVistas, instanteVisto, valorEm } from '../../comum/chaves.ts';
import type { Chave } from '../../comum/projeto.ts';

type Ponto = { x: number; y: number };

export type Grafico = {
  linha: Ponto[];
  chaves: Ponto[];
  agulha: number;
};

export const AREA = { largura: 300, altura: 120, margem: 10 };

const TRECHOS = 120;

/** `chaves` are complete and in time order. The lowest value lies on the lower margin, the highest on the upper. */
export function tracarGrafico(
  chaves: readonly Chave[],
  campo: Campo,
  duracao: number,
  agulha: number,
): Grafico {
  const { largura, altura, margem } = AREA;
  const tempos = Array.from({ length: TRECHOS + 1 }, (_, i) => (duracao * i) / TRECHOS);
  const valores = tempos.map((t) => valorEm(chaves, campo, t));
  const [menor, maior] = faixaDe(valores);
  const ponto = (t: number, valor = valorEm(chaves, campo, t)): Ponto => ({
    x: margem + ((largura - 2 * margem) * t) / duracao,
    y: altura - margem - ((altura - 2 * margem) * (valor - menor)) / (maior - menor),
  });
  return {
    linha: tempos.map((t, i) => ponto(t, valores[i])),
    chaves: chavesVistas(chaves, 0, duracao).map((chave) => ponto(instanteVisto(chave, duracao))),
    agulha: ponto(agulha).x,
  };
}

/** A property that never changes is drawn across the middle. */
function faixaDe(valores: readonly number[]): [menor: number, maior: number] {
  const [menor, maior] = [Math.min(...valores), Math.max(...valores)];
  return maior - menor < 1e-6 ? [menor - 0.5, maior + 0.5] : [menor, maior];
}
