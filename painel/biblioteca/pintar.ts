// Paints the library wherever it shows.

import { APP } from '../app/estado.ts';
import { elemento } from '../elementos.ts';
import { quandoSolta } from '../kit/repintar.ts';
import { pintarMidiaEstudio } from './estudio.ts';
import { pintarMidiaRapida } from './rapido.ts';

export function pintarMidia(): void {
  // Entering the quick screen paints it.
  if (APP.modo === 'rapido') quandoSolta(elemento('r-grade'), pintarMidiaRapida);
  if (APP.abaEsq === 'midia') quandoSolta(elemento('lista-esq'), pintarMidiaEstudio);
}
