// Requests to Anthropic's Messages API, with the person's own key.

import { pedirAoServico, type RespostaDeServico } from './servico.ts';

export type PedidoDeMensagens = {
  /** What the network receipt says of the connection. */
  rotulo: string;
  chave: string;
  corpo: object;
  /** Milliseconds until the last byte of the answer. */
  prazo: number;
};

/** Where requests go unless QUOBRIN_DIRETOR_BASE names another address. */
export const HOST_DAS_MENSAGENS = 'api.anthropic.com';

/** Fails as `pedirAoServico` does. */
export function pedirMensagens({ chave, ...pedido }: PedidoDeMensagens): Promise<RespostaDeServico> {
  const de = process.env.QUOBRIN_DIRETOR_BASE || `https://${HOST_DAS_MENSAGENS}`;
  return pedirAoServico({
    ...pedido,
    endereco: `${de}/v1/messages`,
    chave: { cabecalho: 'x-api-key', valor: chave, de },
    cabecalhos: { 'anthropic-version': '2023-06-01' },
  });
}
