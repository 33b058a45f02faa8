// Every kind of work that the engine gives to a process of its own. What a row returns is what its task
// shows at the end.

import { conferir } from '../lib/analise/conferencia.ts';
import type { Trabalhos } from '../lib/sistema/tarefas/trabalho.ts';
import { capaQuadros, capaTitulos } from './capa.ts';
import { decupar, virais } from './cortes.ts';
import { indexar, legenda, transcrever, transcreverComando } from './fala.ts';
import { recorte, rosto } from './recorte.ts';
import { referencia } from './referencia.ts';

export const TAREFAS = {
  transcrever,
  transcreverComando,
  legenda,
  indexar,
  referencia,
  conferir,
  rosto,
  recorte,
  decupar,
  virais,
  capaQuadros,
  capaTitulos,
} satisfies Trabalhos;
