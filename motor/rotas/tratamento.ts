// Cleaning and levelling a recorded take, and reading its tempo.

import { RUIDO, tratar } from '../lib/gravacao/take-ia.ts';
import { caminhoDeMidia, recusarCom } from './recusar.ts';
import type { Familia } from './rota.ts';

export const TRATAMENTO = {
  'POST /api/take/tratar': {
    async atender({ lerCorpo }) {
      const pedido = await lerCorpo();
      // A refused path throws before `tratar` is called and so keeps its own status. Only failures
      // of the treatment itself become a 400.
      return tratar(await caminhoDeMidia(pedido.arquivo), pedido).catch(recusarCom(400));
    },
  },
  'GET /api/take/perfis-ruido': {
    // The key in `RUIDO` becomes the `id`, and `modelo` is dropped.
    atender: () => ({
      perfis: Object.entries(RUIDO).map(([id, { modelo: _, ...perfil }]) => ({ id, ...perfil })),
    }),
  },
} satisfies Familia;
