// Chance that can be repeated: a seed always gives the same numbers.

/** Numbers from 0 to 1. */
export type Acaso = () => number;

export function criarAcaso(semente: number): Acaso {
  let estado = semente;
  return () => {
    estado = (estado + 0x6d2b79f5) | 0;
    let t = Math.imul(estado ^ (estado >>> 15), estado | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
}

/**
 * A run of all tests plays the same seeds each time. `novas` is how many new ones a person asks for, and QUOBRIN_SEMENTE the
 * one from which they count on.
 */
export function sementes(sempre: number, novas: string | undefined): number[] {
  const { QUOBRIN_SEMENTE: semente } = process.env;
  const primeira = Number(semente || (novas ? Date.now() : 1));
  const quantas = Number(novas || (semente ? 1 : sempre));
  return Array.from({ length: quantas }, (_, i) => primeira + i);
}
