/**
 * Inputs asked for by work that runs side by side. They get their numbers afterwards, in the order of the
 * project: two renders of one project are the same command.
 */
export type EntradasAdiadas = {
  novaEntrada(args: string[]): number;
  /** The lines with the numbers that `novaEntrada` gives now. */
  numerar(partes: readonly string[], novaEntrada: (args: string[]) => number): string[];
};

export function adiarEntradas(): EntradasAdiadas {
  const pedidas: string[][] = [];
  return {
    // Below 0, where no input has its number.
    novaEntrada: (args) => -pedidas.push(args),
    numerar(partes, novaEntrada) {
      const numeros = pedidas.map((args) => novaEntrada(args));
      return partes.map((parte) => parte.replace(/\[-(\d+):/g, (_, n) => `[${numeros[Number(n) - 1]}:`));
    },
  };
}
