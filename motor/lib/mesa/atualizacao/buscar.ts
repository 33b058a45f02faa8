// The one kind of request that the update makes: a single GET over HTTPS, which follows no redirect and
// tells the server nothing but the installed version.

import { type IncomingMessage, get as pedirHttp } from 'node:http';
import { get as pedirHttps } from 'node:https';
import { versaoDoApp } from '../../sistema/versao.ts';

export type Busca = {
  cabecalhos?: Record<string, string>;
  /** Milliseconds without a byte after which the connection is dropped. */
  ocioso: number;
  /** The sentence for each way of failing. */
  falhas: { silencio: string; queda: string; status: (status: number) => string };
};

const DESTA_MAQUINA = ['127.0.0.1', 'localhost', '[::1]'];

/** `permitirLocal` lets tests serve feed and installer over plain HTTP from this machine. */
export function ehSeguro({ protocol, hostname }: URL, permitirLocal = false): boolean {
  return protocol === 'https:' || (permitirLocal && protocol === 'http:' && DESTA_MAQUINA.includes(hostname));
}

/** The answer, once its status is 200. The caller reads `corpo`; leaving its loop drops the connection. */
export function buscar(
  url: URL,
  { cabecalhos, ocioso, falhas }: Busca,
): Promise<{ tamanho: number; corpo: AsyncGenerator<Buffer> }> {
  return new Promise((resolver, recusar) => {
    const headers = { 'User-Agent': `Quobrin/${versaoDoApp()}`, ...cabecalhos };
    const pedido = (url.protocol === 'http:' ? pedirHttp : pedirHttps)(url, {
      headers,
      agent: false,
      timeout: ocioso,
    });
    let calado = false;
    pedido.on('timeout', () => {
      calado = true;
      pedido.destroy(new Error(falhas.silencio));
    });
    pedido.on('error', (erro) => {
      // When every address of a host refuses, Node's error has no message.
      recusar(erro.message ? erro : new Error(falhas.queda));
    });
    pedido.on('response', (resposta) => {
      if (resposta.statusCode !== 200) {
        resposta.destroy();
        return recusar(new Error(falhas.status(resposta.statusCode ?? 0)));
      }
      const corpo = pedacos(resposta, () => (calado ? falhas.silencio : falhas.queda));
      resolver({ tamanho: Number(resposta.headers['content-length']) || 0, corpo });
    });
  });
}

/** Node's own word for a body that breaks off is "aborted", whatever the cause. */
async function* pedacos(resposta: IncomingMessage, motivo: () => string): AsyncGenerator<Buffer> {
  try {
    yield* resposta;
  } catch (erro) {
    throw new Error(motivo(), { cause: erro });
  }
}
