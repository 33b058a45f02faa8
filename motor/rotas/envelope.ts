// The waveforms that the timeline draws.

import { envelopeEmCache } from '../lib/mesa/envelope-de-som.ts';
import { enviarArquivo, responder } from '../lib/mesa/http.ts';
import type { Familia } from './rota.ts';

export const ENVELOPE = {
  'GET /api/envelope': {
    arquivo: true,
    async atender({ req, query }, resposta) {
      // A clip without sound has none, and says so by failing.
      const envelope = await envelopeEmCache(query.get('f') ?? '').catch(() => null);
      const tipo = 'application/octet-stream';
      if (!envelope || !(await enviarArquivo(req, resposta, envelope, { tipo })))
        responder(resposta, 404, 'x', 'text/plain');
    },
  },
} satisfies Familia;
