// One measured figure, and the clock for those that are times.

const VEZES = 5;

export type Medida = {
  nome: string;
  unidade: string;
  /** The most that the figure should be, or with `maisEMelhor` the least; on a machine that does nothing else. */
  meta?: number;
  maisEMelhor?: true;
  medir: () => Promise<number>;
};

/** How long the work takes. `depois` tidies up, off the clock. */
export function tempo<T>(
  nome: string,
  trabalho: () => Promise<T>,
  depois?: (feito: T) => Promise<unknown>,
): Medida {
  const cronometrar = async (): Promise<number> => {
    const inicio = performance.now();
    const feito = await trabalho();
    const duracao = performance.now() - inicio;
    await depois?.(feito);
    return duracao;
  };
  return { nome, unidade: 'ms', medir: () => mediana(cronometrar) };
}

/** The median of some runs, after one that fills the caches. */
export async function mediana(medir: () => Promise<number>): Promise<number> {
  await medir();
  const valores: number[] = [];
  while (valores.length < VEZES) valores.push(await medir());
  return valores.sort((a, b) => a - b)[Math.floor(VEZES / 2)]!;
}
