// Compares what was heard with what was written, or heard again, word by word.

import { alinhar, type Passo } from '../../../comum/alinhar.ts';
import { normalizar } from './fonetica.ts';
import { comAcentos, soComuns } from './palavras.ts';

export function alinharFalas(antes: readonly string[], depois: readonly string[]): Passo[] {
  return alinhar(antes, depois, letrasDe);
}

/** By which a word is the same as before. The accents of a name are worth learning. */
function letrasDe(palavra: string): string {
  return soComuns(palavra) ? normalizar(palavra) : comAcentos(palavra);
}
