import { finito } from '../../programas/grafo.ts';

/** A clip's field as a number: a missing one is 0, and what is no number is refused by the field's name. */
export function campo<Nome extends string>(clipe: { readonly [nome in Nome]?: unknown }, nome: Nome): number {
  const valor = clipe[nome];
  return valor == null || valor === '' ? 0 : finito(valor, nome);
}
