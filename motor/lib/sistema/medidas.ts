// Figures that were measured once and ship with the engine, one JSON file for each subject.

import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { ehRegistro, type Registro } from '../../../comum/registro.ts';
import { raiz } from './plataforma.ts';

export type Medidas = 'modelos-medidos' | 'perfis-corte-medidos';

export function arquivoDeMedidas(nome: Medidas): string {
  return join(raiz(), 'motor', 'config', `${nome}.json`);
}

/** Null without a readable file. */
export function lerMedidas(nome: Medidas): Registro | null {
  try {
    const medidas: unknown = JSON.parse(readFileSync(arquivoDeMedidas(nome), 'utf8'));
    return ehRegistro(medidas) ? medidas : null;
  } catch {
    return null;
  }
}
