// One measured figure, and the clock for those that are times.

const VEZES = 5;

export type Medida = { nome: string; unidade: string; medir: () => Promise<number> };

/** The median of some runs, after one that fills the caches. `depois` tidies up, off the clock. */
export function tempo<T>(
  nome: string,
  trabalho: () => Promise<T>,
  depois?: (feito: T) => Promise<unknown>,
): Medida {
  const medir = async (): Promise<number> => {
    const duracoes: number[] = [];
    for (let vez = 0; vez <= VEZES; vez++) {
      const inicio = performance.now();
      const feito = await trabalho();
      if (vez > 0) duracoes.push(performance.now() - inicio);
      await depois?.(feito);
    }
    return duracoes.sort((a, b) => a - b)[Math.floor(VEZES / 2)]!;
  };
  return { nome, unidade: 'ms', medir };
}
