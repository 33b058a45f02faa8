// The pictures of media files, as the page's image elements ask for them.

import type { IncomingMessage, ServerResponse } from 'node:http';
import { tipoDaFoto } from '../../comum/midia.ts';
import { numero } from '../../comum/numeros.ts';
import { figuraOuNada } from '../lib/mesa/figuras.ts';
import { enviarArquivo, Recusa, responder } from '../lib/mesa/http.ts';
import { miniatura, quadroDaTira } from '../lib/mesa/miniaturas.ts';
import type { Familia } from './rota.ts';

export const MINIATURAS = {
  'GET /api/thumb': {
    midia: true,
    arquivo: true,
    async atender({ req, query }, resposta) {
      // figuraOuNada() may give null in place of a path, and enviarFoto() then answers false
      // without having sent anything, which leaves the answer free for the 404.
      const foto = await figuraOuNada(miniatura(query.get('f') ?? ''));
      if (!(await enviarFoto(req, resposta, foto))) responder(resposta, 404, 'x', 'text/plain');
    },
  },
  'GET /api/thumb-em': {
    midia: true,
    arquivo: true,
    async atender({ req, query }, resposta) {
      // A moment before the start counts as the start: `t=-3` asks for second 0.
      const segundo = Math.max(0, numero(query.get('t')));
      const foto = await figuraOuNada(quadroDaTira(query.get('f') ?? '', segundo));
      if (!(await enviarFoto(req, resposta, foto))) responder(resposta, 404, 'x', 'text/plain');
    },
  },
  'GET /api/thumb-arquivo': {
    midia: true,
    arquivo: true,
    async atender({ req, query }, resposta) {
      // Here `f` is itself the picture to send, and nothing is made from it. A file whose name has
      // no picture type, such as a film, ends in the same refusal as a missing one.
      const foto = query.get('f') ?? '';
      if (!(await enviarFoto(req, resposta, foto))) throw new Recusa(404, 'imagem não encontrada');
    },
  },
} satisfies Familia;

/** False when there is none. */
async function enviarFoto(
  req: IncomingMessage,
  resposta: ServerResponse,
  foto: string | null,
): Promise<boolean> {
  const tipo = foto === null ? undefined : tipoDaFoto(foto);
  // The file is touched only when there is a path and its type is known. After that
  // enviarArquivo() decides the result.
  return foto !== null && tipo !== undefined && enviarArquivo(req, resposta, foto, { tipo });
}
