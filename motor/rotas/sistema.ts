// What the machine has for the engine, and what has left it.

import { conferir } from '../lib/programas/requisitos.ts';
import { estado, verificar } from '../lib/sistema/rede.ts';
import type { Familia } from './rota.ts';

export const SISTEMA = {
  'GET /api/ambiente': {
    async atender() {
      return conferir();
    },
  },
  'GET /api/rede': {
    async atender({ query }) {
      const doSistema = query.get('verificar') ? { verificacao: await verificar() } : {};
      return { ...estado(), ...doSistema };
    },
  },
} satisfies Familia;
