// The settings dialog: reading the person's settings and changing some of them.

import { lerConfig, mascarar, mudarConfig } from '../lib/sistema/config.ts';
import { defeitoDaPastaCache } from '../lib/sistema/preparados.ts';
import { type Familia, Negativa } from './rota.ts';

export const CONFIG = {
  'GET /api/config': {
    atender() {
      return mascarar(lerConfig());
    },
  },
  'POST /api/config': {
    async atender({ lerCorpo }) {
      const pedido = await lerCorpo();
      // Checked before anything is written: a bad cache folder refuses the whole request, and the
      // other settings sent with it stay as they were.
      const erro = await defeitoDaPastaCache(pedido.pastaCache);
      // The answer holds the settings after the change, masked just as in the GET.
      return erro ? new Negativa(400, { erro }) : mascarar(await mudarConfig(pedido));
    },
  },
} satisfies Familia;
