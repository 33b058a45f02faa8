// Words what the engine says of a reference in the person's language.

import type { FrasesMedidas } from '../../comum/api.ts';
import { FRASES_DA_REFERENCIA } from '../../comum/frases-da-referencia.ts';
import { comFigura, Tf } from '../i18n.ts';

export type Dizer = (texto: string) => string;

/** A text that is none of the sentences stays as it stands. */
export function dizerFrases(frases: FrasesMedidas): Dizer {
  const conhecidas = new Map(frases);
  return (texto) => {
    const { id, valores = {} } = conhecidas.get(texto) ?? {};
    if (!id) return texto;
    // A value may be a word or a whole sentence, such as the reason why nothing was measured.
    const ditos = Object.entries(valores).map(([nome, valor]) => [nome, comFigura(String(valor))]);
    return Tf(FRASES_DA_REFERENCIA[id], Object.fromEntries(ditos));
  };
}
