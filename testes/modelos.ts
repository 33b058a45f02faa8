// A server on this machine that publishes the largest speech model. Nobody waits for its gigabyte: each answer
// stalls after its first piece, and `parteDoModelo` puts all but the last byte where the download keeps it.

import { once } from 'node:events';
import { createServer, type IncomingMessage } from 'node:http';
import type { AddressInfo } from 'node:net';
import { parcialDe } from '../motor/lib/modelos.ts';
import { esperar } from './esperar.ts';
import { fingirModelo } from './whisper.ts';

const BYTES = 1_400_000_000;
const PEDACO = Buffer.alloc(1_000_000);

export async function publicarModelo() {
  const pedidos: string[] = [];
  const servidor = createServer((pedido, resposta) => {
    const inicio = inicioDe(pedido);
    pedidos.push(`${pedido.url} ${inicio}`);
    const faltam = BYTES - inicio;
    resposta.writeHead(206, {
      'content-length': faltam,
      'content-range': `bytes ${inicio}-${BYTES - 1}/${BYTES}`,
    });
    resposta.write(PEDACO.subarray(0, faltam));
    if (faltam <= PEDACO.length) resposta.end();
  }).listen(0, '127.0.0.1');
  await esperar('the server of the models to listen', once(servidor, 'listening'));
  return {
    /** For the engine. */
    env: { QB_MODELOS_TESTE: `http://127.0.0.1:${(servidor.address() as AddressInfo).port}` },
    /** Path and first byte of each request. */
    pedidos,
    fechar: () => servidor.close().closeAllConnections(),
  };
}

/** An unfinished download of which so much is here. */
export function parteDoModelo(bytes = BYTES - 1): void {
  fingirModelo(parcialDe('medium'), bytes);
}

function inicioDe({ headers }: IncomingMessage): number {
  return Number(/^bytes=(\d+)-$/.exec(headers.range ?? '')?.[1] ?? 0);
}
