// What the machine has for the engine, and what has left it.

import { responder } from '../lib/mesa/http.ts';
import { conferir } from '../lib/programas/requisitos.ts';
import { estado, verificar } from '../lib/sistema/rede.ts';
import type { Rota } from './rota.ts';

export const SISTEMA: readonly Rota[] = [
  {
    caminho: '/api/ambiente',
    async atender(_, resposta) {
      responder(resposta, 200, await conferir());
    },
  },
  {
    caminho: '/api/rede',
    async atender({ query }, resposta) {
      const doSistema = query.get('verificar') ? { verificacao: await verificar() } : {};
      responder(resposta, 200, { ...estado(), ...doSistema });
    },
  },
];
