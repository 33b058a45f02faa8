/*
 * Runs `pedirAoServico` over real HTTP against small servers on the loopback address. Each test
 * starts its servers with `servir` and asks through `pedir`, whose key belongs to the server it is
 * given. The handlers record or echo what reached them, so the assertions cover both what was sent
 * and what came back. The servers and the network receipt are shared by the whole file: the first
 * are closed at the end, the second is read from a starting count.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { estado, instalar } from '../sistema/rede.ts';
import { type PedidoDeServico, pedirAoServico, SemResposta } from './servico.ts';

instalar();
const servidores: ReturnType<typeof createServer>[] = [];
after(() => {
  // `close` only stops new connections; those still open, such as an unfinished answer, would hold
  // the server up.
  for (const servidor of servidores) servidor.close().closeAllConnections();
});

/**
 * Port 0 lets the system pick a free one, so several servers can run side by side. The address has
 * no final slash, as `pedir` appends the path.
 */
async function servir(atender: (req: IncomingMessage, res: ServerResponse) => unknown): Promise<string> {
  const servidor = createServer(atender).listen(0, '127.0.0.1');
  servidores.push(servidor);
  // `address()` gives the port only once the server is listening.
  await esperar('the server to listen', once(servidor, 'listening'));
  return `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
}

/**
 * `resto` comes last, so a test can replace the address, the key or the deadline.
 */
function pedir(de: string, caminho: string, resto: Partial<PedidoDeServico> = {}) {
  const chave = { cabecalho: 'x-chave', valor: 'segredo', de };
  return pedirAoServico({ rotulo: 'teste', endereco: `${de}${caminho}`, chave, prazo: 5000, ...resto });
}

// The 307 from /a repeats the POST with its body at /b; the 302 from there turns into a GET.
// Another port is another origin, so the key stays behind.
test('a redirect inside the service keeps the key, and one to another port loses it', async () => {
  const vistos: unknown[] = [];
  const fora = await servir((req, res) => {
    vistos.push(['fora', req.headers['x-chave']]);
    res.end('bytes');
  });
  const servico = await servir(async (req, res) => {
    vistos.push([req.method, req.url, req.headers['x-chave'], await text(req)]);
    if (req.url === '/a') res.writeHead(307, { location: '/b' }).end();
    else res.writeHead(302, { location: `${fora}/arquivo` }).end();
  });
  const resposta = await pedir(servico, '/a', { corpo: { oi: 1 } });
  assert.equal(resposta.bytes.toString(), 'bytes');
  assert.equal(resposta.json, undefined);
  assert.deepEqual(vistos, [
    ['POST', '/a', 'segredo', '{"oi":1}'],
    ['POST', '/b', 'segredo', '{"oi":1}'],
    ['fora', undefined],
  ]);
});

test('a refusal is an answer, and the receipt names the reason of the connection', async () => {
  const servico = await servir((_, res) => res.writeHead(429, { 'retry-after': '3' }).end('{"a":1}'));
  // Slicing from this count leaves out the connections of earlier tests.
  const antes = estado().total;
  // The receipt takes this form of the address for another machine.
  const { ok, status, cabecalhos, json } = await pedir(
    servico.replace('127.0.0.1', '[::ffff:127.0.0.1]'),
    '/',
  );
  assert.deepEqual([ok, status, cabecalhos.get('retry-after'), json], [false, 429, '3', { a: 1 }]);
  assert.deepEqual(
    estado()
      .externas.slice(antes)
      .map(({ rotulo }) => rotulo),
    ['teste'],
  );
});

// The zero-width space and the line break are dropped from the key, so the server echoes
// "segredo", which the answer shows as "…". The lone half of a character arrives as U+FFFD. Both
// texts sit inside an array, so the replacement must reach nested values.
test('the service gets whole characters and a clean key, and repeats that in vain', async () => {
  const servico = await servir(async (req, res) => {
    const { texto } = JSON.parse(await text(req));
    res.writeHead(401).end(JSON.stringify({ erro: [`invalid: ${req.headers['x-chave']}`, texto] }));
  });
  const { json } = await pedir(servico, '/', {
    chave: { cabecalho: 'x-chave', valor: 'segr\u200bedo\n', de: servico },
    corpo: { texto: '🎬 \ud83c' },
  });
  assert.deepEqual(json, { erro: ['invalid: …', '🎬 \ufffd'] });
});

test('no answer, a broken one and one that never ends fail alike', async () => {
  // Promises 10 bytes and sends 4. /corta then drops the connection, while /nunca leaves it open
  // until the 200 ms deadline.
  const servico = await servir((req, res) => {
    res.writeHead(200, { 'content-length': 10 });
    res.write('meio', () => req.url === '/corta' && res.destroy());
  });
  const casos: [string, Partial<PedidoDeServico>, boolean][] = [
    ['/corta', {}, false],
    ['/nunca', { prazo: 200 }, true],
    ['/', { endereco: 'http://127.0.0.1:1/' }, false],
  ];
  for (const [caminho, resto, demorou] of casos) {
    // The `catch` turns the failure into a value, so a request that wrongly succeeds fails the
    // `instanceof` check below.
    const erro = await esperar(
      `${caminho} to fail`,
      pedir(servico, caminho, resto).catch((e: unknown) => e),
    );
    assert.ok(erro instanceof SemResposta, caminho);
    assert.equal(erro.demorou, demorou, caminho);
  }
});
