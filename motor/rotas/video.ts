// Media files as they are on disk, for the page's players.

import { extname } from 'node:path';
import { enviarArquivo, responder } from '../lib/mesa/http.ts';
import { MIME, MIME_AUDIO } from '../lib/mesa/mime.ts';
import type { Familia } from './rota.ts';

export const VIDEO = {
  'GET /api/video': {
    midia: true,
    arquivo: true,
    async atender({ req, query }, resposta) {
      const arquivo = query.get('f') ?? '';
      // `enviarArquivo` writes to the response itself. The 404 goes out only when it reports that
      // it sent nothing.
      if (!(await enviarArquivo(req, resposta, arquivo, { tipo: tipoDe(arquivo) })))
        responder(resposta, 404, 'x', 'text/plain');
    },
  },
} satisfies Familia;

function tipoDe(arquivo: string): string {
  // "Filme.MP4" is looked up as ".mp4". The audio table comes first, so it decides for an
  // extension found in both, and an unknown extension is served as MP4 video.
  const extensao = extname(arquivo).toLowerCase();
  return MIME_AUDIO.get(extensao) ?? MIME.get(extensao) ?? 'video/mp4';
}
