// The studio's rules, and the state of the one that is open, for the page's window.

import { conferir } from './conferir.ts';
import { luminancia, razao } from './contraste.ts';
import type { EstadoDaCapa } from './estado.ts';
import { melhorCorpo, quebrarLinhas } from './titulo.ts';
import { escolherPosicao, ZONAS } from './zonas.ts';

export const QCAPA = {
  quebrarLinhas,
  melhorCorpo,
  conferir,
  escolherPosicao,
  luminancia,
  razao,
  ZONAS,
  /** Stays after the studio has closed, until the next one opens. */
  atual: null as EstadoDaCapa | null,
};
