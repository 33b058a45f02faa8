// The pictures of media files, as the page's image elements ask for them.

import type { ServerResponse } from 'node:http';
import { extname } from 'node:path';
import { numero } from '../../comum/numeros.ts';
import { enviarArquivo, Recusa, responder } from '../lib/mesa/http.ts';
import { miniatura, quadroDaTira } from '../lib/mesa/miniaturas.ts';
import type { Pedido, Rota } from './rota.ts';

/** What browsers show, by extension. */
const FOTOS: ReadonlyMap<string, string> = new Map([
  ['.png', 'image/png'],
  ['.jpg', 'image/jpeg'],
  ['.jpeg', 'image/jpeg'],
  ['.webp', 'image/webp'],
]);

export const MINIATURAS: readonly Rota[] = [
  {
    caminho: '/api/thumb',
    ...{ midia: true, arquivo: true },
    async atender(pedido, resposta) {
      const foto = await miniatura(pedido.query.get('f') ?? '');
      if (!(await enviarFoto(pedido, resposta, foto))) responder(resposta, 404, 'x', 'text/plain');
    },
  },
  {
    caminho: '/api/thumb-em',
    ...{ midia: true, arquivo: true },
    async atender(pedido, resposta) {
      const { query } = pedido;
      const foto = await quadroDaTira(query.get('f') ?? '', Math.max(0, numero(query.get('t'))));
      if (!(await enviarFoto(pedido, resposta, foto))) responder(resposta, 404, 'x', 'text/plain');
    },
  },
  {
    caminho: '/api/thumb-arquivo',
    ...{ midia: true, arquivo: true },
    async atender(pedido, resposta) {
      const foto = pedido.query.get('f') ?? '';
      if (!(await enviarFoto(pedido, resposta, foto))) throw new Recusa(404, 'imagem não encontrada');
    },
  },
];

/** False when there is none. */
async function enviarFoto({ req }: Pedido, resposta: ServerResponse, foto: string | null): Promise<boolean> {
  const tipo = foto === null ? undefined : FOTOS.get(extname(foto).toLowerCase());
  return foto !== null && tipo !== undefined && enviarArquivo(req, resposta, foto, { tipo });
}
