// A stand-in for the product's site: a signed feed and its installer, served on this machine under a key pair
// that is made for each run.

import { createHash, generateKeyPairSync } from 'node:crypto';
import { once } from 'node:events';
import { writeFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { assinarFeed, plataformaAtual } from '../motor/lib/mesa/atualizacao.ts';

/** What a path answers: a body, or whatever the function does with the response. */
export type Servido = string | ((resposta: ServerResponse) => unknown);

export const INSTALADOR = 'o programa novo';

export async function publicar() {
  const { publicKey: chavePublica, privateKey } = generateKeyPairSync('ed25519', {
    publicKeyEncoding: { type: 'spki', format: 'pem' },
    privateKeyEncoding: { type: 'pkcs8', format: 'pem' },
  });
  const pedidos: IncomingMessage[] = [];
  const servido: { [caminho: string]: Servido } = { '/Quobrin.dmg': INSTALADOR };
  const servidor = createServer((pedido, resposta) => {
    pedidos.push(pedido);
    const corpo = servido[pedido.url ?? ''];
    if (typeof corpo === 'function') corpo(resposta);
    else resposta.writeHead(corpo === undefined ? 404 : 200).end(corpo);
  });
  await once(servidor.listen(0, '127.0.0.1'), 'listening');
  const { port } = servidor.address() as AddressInfo;
  const origem = `http://127.0.0.1:${port}`;
  const arquivoDaChave = join(tmpdir(), `publica-${port}.pem`);
  await writeFile(arquivoDaChave, chavePublica);

  const arquivo = {
    url: `${origem}/Quobrin.dmg`,
    sha256: createHash('sha256').update(INSTALADOR).digest('hex'),
    tamanho: INSTALADOR.length,
  };
  const assinar = (payload: object | string): string => JSON.stringify(assinarFeed(payload, privateKey));
  /** The signed feed of version 2.0.0, with an installer for this machine, unless `campos` says otherwise. */
  const feed = (campos: object = {}): string =>
    assinar({
      produto: 'quobrin',
      versao: '2.0.0',
      plataformas: { [plataformaAtual()]: arquivo },
      ...campos,
    });
  servido['/feed'] = feed();
  return {
    origem,
    chavePublica,
    arquivo,
    servido,
    pedidos,
    assinar,
    feed,
    /** Makes an engine of version 1.0.0 that reads this feed. */
    env: {
      QB_ATUALIZACAO_TESTE: '1',
      QB_URL_ATUALIZACAO: `${origem}/feed`,
      QB_CHAVE_ATUALIZACAO: arquivoDaChave,
      QB_VERSAO_ATUAL: '1.0.0',
    },
    fechar(): void {
      servidor.close().closeAllConnections();
    },
  };
}
