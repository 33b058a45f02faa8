// The settings dialog: reading the person's settings and changing some of them.

import { lerConfig, mascarar, mudarConfig } from '../lib/sistema/config.ts';
import type { Familia } from './rota.ts';

export const CONFIG = {
  'GET /api/config': {
    atender() {
      return mascarar(lerConfig());
    },
  },
  'POST /api/config': {
    async atender({ lerCorpo }) {
      return mascarar(await mudarConfig(await lerCorpo()));
    },
  },
} satisfies Familia;
