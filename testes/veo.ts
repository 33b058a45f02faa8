// A stand-in for Google's video service on this machine: it lists its models in pages, generates in an operation
// that has to be asked after, and keeps the films on another server, where the key has no business.

import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { esperar } from './esperar.ts';

/** The only key that it accepts. */
export const CHAVE_VEO = 'chave-gemini-de-teste';

type Parte = 'lista' | 'pedido' | 'operacao' | 'filme';
/** A status with a message or a body, or a connection that breaks off. */
type Resposta = 'corta' | readonly [status: number, corpo: string | object];

export type ServicoVeo = Awaited<ReturnType<typeof fingirVeo>>;

const PAGINAS: Record<string, object> = {
  '': { models: [modelo('gemini-3'), modelo('veo-3.1-generate-preview')], nextPageToken: 'a/b' },
  'a/b': { models: [modelo('veo-9-novo'), modelo('veo-2', ['predict'])], nextPageToken: 'c' },
  c: { models: [modelo('veo-3.1-lite-generate-preview')] },
};

/** Delivers this film. The caller must `fechar`. */
export async function fingirVeo(filme: string) {
  const pedidos: string[] = [];
  const corpos: unknown[] = [];
  const filas: Record<Parte, Resposta[]> = { lista: [], pedido: [], operacao: [], filme: [] };

  const atender =
    (
      parteDe: (metodo: string, caminho: string) => Parte,
      usual: (parte: Parte, url: URL) => object | Buffer,
    ) =>
    async (...[req, res]: Parameters<RequestListener>): Promise<void> => {
      const url = new URL(req.url ?? '', 'http://x');
      const chave = req.headers['x-goog-api-key'];
      const parte = parteDe(req.method ?? '', url.pathname);
      pedidos.push(chave ? `${parte} com chave` : parte);
      const corpo = await text(req);
      if (corpo) corpos.push(JSON.parse(corpo));
      const combinada = filas[parte].shift();
      if (combinada === 'corta') return void req.socket.destroy();
      const recusada = parte !== 'filme' && chave !== CHAVE_VEO;
      const [status, dito] = recusada
        ? [400, 'API key not valid. Please pass a valid API key.']
        : (combinada ?? [200, usual(parte, url)]);
      const json = typeof dito === 'string' ? { error: { message: dito } } : dito;
      res.writeHead(status).end(json instanceof Buffer ? json : JSON.stringify(json));
    };

  const deposito = createServer(
    atender(
      () => 'filme',
      () => readFileSync(filme),
    ),
  );
  const servico = createServer(
    atender(
      (metodo, caminho) => (metodo === 'POST' ? 'pedido' : caminho === '/v1/models' ? 'lista' : 'operacao'),
      (parte, url) => {
        if (parte === 'lista') return PAGINAS[url.searchParams.get('pageToken') ?? '']!;
        if (parte === 'pedido') return { name: 'models/veo/operations/um' };
        return entregue({ generatedSamples: [{ video: { uri: `${enderecoDe(deposito)}/clipe` } }] });
      },
    ),
  );
  for (const servidor of [deposito, servico])
    await esperar('the stand-in to listen', once(servidor.listen(0, '127.0.0.1'), 'listening'));

  return {
    /** For the engine, which then asks after an operation without a pause. */
    env: { QB_VEO_BASE: `${enderecoDe(servico)}/v1`, QB_VEO_INTERVALO: '1' },
    /** What was asked so far, and whether the key came along. */
    pedidos,
    corpos,
    /** The next answers to one kind of request, before it goes on as usual. */
    responder: (parte: Parte, ...respostas: Resposta[]) => void filas[parte].push(...respostas),
    fechar(): void {
      for (const servidor of [deposito, servico]) servidor.close().closeAllConnections();
    },
  };
}

/** An operation that has ended. */
export function entregue(generateVideoResponse: object): object {
  return { done: true, response: { generateVideoResponse } };
}

function modelo(nome: string, metodos?: string[]): object {
  return { name: `models/${nome}`, ...(metodos && { supportedGenerationMethods: metodos }) };
}

function enderecoDe(servidor: ReturnType<typeof createServer>): string {
  return `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
}
