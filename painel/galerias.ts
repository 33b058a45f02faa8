// The galleries: what is chosen by eye, from cards with a moving preview. The page's modules import what they
// need by name; `QGAL` and `QFILTRORODA` gather it for the window.

import { ARRASTO, alvoDoArrasto, ligarDestinos } from './galerias/arrasto.ts';
import { atualizar, pintar, ultimaPintura } from './galerias/pintar.ts';
import { lista, passar } from './galerias/roda.ts';
import { ABAS, ehGaleria, nomeDe, TIPOS } from './galerias/tipos.ts';
import { alvoDeTransicao, aplicarTransicao, juncaoPerto, juncoes } from './galerias/transicoes.ts';

export { ligarRodaDeFiltros } from './galerias/roda.ts';
export { ABAS, atualizar, ligarDestinos, nomeDe, pintar, TIPOS };

export const QGAL = {
  TIPOS,
  abas: ABAS,
  ehGaleria,
  nomeDe,
  pintar,
  atualizar,
  juncoes,
  juncaoPerto,
  alvoDeTransicao,
  aplicarTransicao,
  alvoDoArrasto,
  get arrastando() {
    return ARRASTO.arrastando;
  },
  get ultimaPintura() {
    return ultimaPintura;
  },
};

export const QFILTRORODA = { passar, lista };
