// Spoken commands: what the rest of the page calls of them.

import { executarTexto } from './voz/comando.ts';
import { comecar, terminar } from './voz/escuta.ts';
import { VOZ } from './voz/estado.ts';
import { QVOZ } from './voz/interprete.ts';
import { QB_EXECUTAR, QB_FUNCOES, QB_PILHA, QB_VOZ_ACOES } from './voz/ponte.ts';

export { ligarVoz } from './voz/controles.ts';

export const GLOBAIS_DA_VOZ = {
  QB_EXECUTAR,
  QB_FUNCOES,
  QB_PILHA,
  QB_VOZ_ACOES,
  QVOZ,
  QVOZ_ESTADO: VOZ as Readonly<typeof VOZ>,
  QVOZ_EXECUTAR_TEXTO: executarTexto,
  QVOZ_OUVIR: { comecar, terminar },
};
