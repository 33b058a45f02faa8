// Reading numbers that come from outside: project files, requests, typed text.

/** The value as a number, numeric text included; `padrao` for anything that is not a finite number. */
export function numero(valor: unknown, padrao = 0): number {
  // Number() throws on some records, and reads an empty text or list as 0.
  if (typeof valor === 'object' || valor === undefined) return padrao;
  const lido = typeof valor === 'string' && !valor.trim() ? Number.NaN : Number(valor);
  return Number.isFinite(lido) ? lido : padrao;
}

export function limitar(valor: number, menor: number, maior: number): number {
  return Math.min(maior, Math.max(menor, valor));
}

/** To a number of decimals, halves upward. */
export function arredondar(valor: number, casas = 0): number {
  const fator = 10 ** casas;
  return Math.round(valor * fator) / fator;
}

/** The middle value, or the mean of the two middle ones; NaN of an empty list. */
export function mediana(valores: readonly number[]): number {
  const ordem = valores.toSorted((a, b) => a - b);
  const meio = (ordem.length - 1) / 2;
  return (ordem[Math.floor(meio)]! + ordem[Math.ceil(meio)]!) / 2;
}

/** Seconds. Times are stored to the millisecond, so spans that touch may seem to overlap by this much. */
export const ENCOSTADO = 0.001;
