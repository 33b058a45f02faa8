// Calls on one project take turns, in the order of their lines: an agent that sends ten edits at once means
// each to find the one before it done. Calls without a project share one line of their own.

import { criarFila, type Fila } from '../../comum/fila.ts';
import { abs, caminhoReal } from '../caminhos.ts';

/** `trabalho` is given the project's real path, or an empty text. */
type NaVez = <T>(projeto: () => unknown, trabalho: (projeto: string) => Promise<T>) => Promise<T>;

export function criarVezes(): NaVez {
  const filas = new Map<string, Fila>();
  // Finding a project's real path takes a moment, in which a later call must not overtake.
  const chegada = criarFila();
  return async (projeto, trabalho) => {
    const { vez } = await chegada(async () => {
      const chave = await chaveDe(projeto);
      if (!filas.has(chave)) filas.set(chave, criarFila());
      return { vez: filas.get(chave)!(() => trabalho(chave)) };
    });
    return vez;
  };
}

async function chaveDe(projeto: () => unknown): Promise<string> {
  try {
    const caminho = projeto();
    return typeof caminho === 'string' ? await caminhoReal(abs(caminho)) : '';
  } catch {
    // The tool itself refuses such a path, in its own words.
    return '';
  }
}
