// One measured figure, and the clock for those that are times.

export type Medida = { nome: string; unidade: string; medir: () => Promise<number> };

/** The median of some runs, after one that fills the caches. */
export function tempo(nome: string, trabalho: () => Promise<unknown>, vezes = 5): Medida {
  const medir = async (): Promise<number> => {
    await trabalho();
    const duracoes: number[] = [];
    for (let vez = 0; vez < vezes; vez++) {
      const inicio = performance.now();
      await trabalho();
      duracoes.push(performance.now() - inicio);
    }
    return duracoes.sort((a, b) => a - b)[Math.floor(vezes / 2)]!;
  };
  return { nome, unidade: 'ms', medir };
}
