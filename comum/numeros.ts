// Reading numbers that come from outside: project files, requests, typed text.

/** The value as a number, numeric text included; `padrao` for anything that is not a finite number. */
export function numero(valor: unknown, padrao = 0): number {
  const lido = typeof valor === 'string' && !valor.trim() ? Number.NaN : Number(valor ?? Number.NaN);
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
