// The models of the AI functions, as the settings list, download and delete them.

import * as modelos from '../lib/mesa/modelos-ia.ts';
import { recusarCom } from './recusar.ts';
import { type Familia, Negativa } from './rota.ts';

export const MODELOS_DE_IA = {
  'GET /api/modelos-ia': { atender: modelos.lista },
  'POST /api/modelos-ia/baixar': {
    // A rejection from `baixar` passes on as it is, unlike that of `remover`, which gets a status
    // of its own.
    async atender({ lerCorpo }) {
      return modelos.baixar((await lerCorpo()).id);
    },
  },
  'POST /api/modelos-ia/pausar': {
    async atender({ lerCorpo }) {
      // A falsy result from `pausar` becomes a 404 that is returned, not thrown.
      if (modelos.pausar((await lerCorpo()).id)) return { ok: true };
      return new Negativa(404, { erro: 'esse modelo não está baixando agora' });
    },
  },
  'POST /api/modelos-ia/remover': {
    async atender({ lerCorpo }) {
      // Whatever reason `remover` rejects with, the answer is a 404.
      return modelos.remover((await lerCorpo()).id).catch(recusarCom(404));
    },
  },
} satisfies Familia;
