// The waveforms that the timeline draws.

import { envelopeEmCache } from '../lib/mesa/envelope-de-som.ts';
import { figuraOuNada } from '../lib/mesa/figuras.ts';
import { enviarArquivo, responder } from '../lib/mesa/http.ts';
import type { Familia } from './rota.ts';

export const ENVELOPE = {
  'GET /api/envelope': {
    arquivo: true,
    async atender({ req, query }, resposta) {
      const envelope = await figuraOuNada(envelopeEmCache(query.get('f') ?? ''));
      const tipo = 'application/octet-stream';
      // Sending is tried only when there is an envelope. No envelope and a file that could not be
      // sent end in the same 404, so the page has one case to handle.
      if (!envelope || !(await enviarArquivo(req, resposta, envelope, { tipo })))
        responder(resposta, 404, 'x', 'text/plain');
    },
  },
} satisfies Familia;
