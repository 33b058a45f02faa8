// The settings dialog: reading the person's settings and changing some of them.

import { corpoDe, responder } from '../lib/mesa/http.ts';
import { lerConfig, mascarar, mudarConfig } from '../lib/sistema/config.ts';
import type { Rota } from './rota.ts';

export const CONFIG: readonly Rota[] = [
  {
    caminho: '/api/config',
    metodo: 'GET',
    atender(_, resposta) {
      responder(resposta, 200, mascarar(lerConfig()));
    },
  },
  {
    caminho: '/api/config',
    metodo: 'POST',
    async atender({ req }, resposta) {
      responder(resposta, 200, mascarar(await mudarConfig(await corpoDe(req))));
    },
  },
];
