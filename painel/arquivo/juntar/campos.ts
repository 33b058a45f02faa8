// Joins the fields of one record that both sides have.

import { ehRegistro, type Registro, registro } from '../../../comum/registro.ts';

export type Versoes<T> = { base: T; minha: T; alheia: T };

/** Neither edit can follow the other. */
export class SemOrdem extends Error {}

/** Field by field, at any depth. Where both changed one value, the person's stands, as if theirs had come last. */
export function juntarCampos<T extends Registro>({ base, minha, alheia }: Versoes<T>): T {
  const juntos: Registro = {};
  for (const campo of Object.keys({ ...alheia, ...minha }))
    juntos[campo] = juntarValor({ base: base[campo], minha: minha[campo], alheia: alheia[campo] });
  return juntos as T;
}

function juntarValor({ base, minha, alheia }: Versoes<unknown>): unknown {
  if (ehRegistro(minha) && ehRegistro(alheia)) return juntarCampos({ base: registro(base), minha, alheia });
  return iguais(minha, base) ? alheia : minha;
}

/** Whatever the order of their keys. Numbers may differ by `folga`. */
export function iguais(a: unknown, b: unknown, folga = 0): boolean {
  if (typeof a === 'number' && typeof b === 'number') return Math.abs(a - b) <= folga;
  if (Array.isArray(a) && Array.isArray(b))
    return a.length === b.length && a.every((valor, i) => iguais(valor, b[i], folga));
  if (!ehRegistro(a) || !ehRegistro(b)) return a === b;
  return Object.keys({ ...a, ...b }).every((campo) => iguais(a[campo], b[campo], folga));
}
