// Paints the library wherever it shows.

import { APP } from '../app/estado.ts';
import { pintarMidiaEstudio } from './estudio.ts';
import { pintarMidiaRapida } from './rapido.ts';

export function pintarMidia(): void {
  // Entering the quick screen paints it.
  if (APP.modo === 'rapido') pintarMidiaRapida();
  if (APP.abaEsq === 'midia') pintarMidiaEstudio();
}
