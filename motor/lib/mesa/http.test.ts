/*
 * Checks the request and answer helpers against real servers on the local machine, since what
 * matters is what a client sees: the status and text of a refusal, a connection that is cut, a
 * file that vanishes halfway. Each test starts its own server through `servir`, with a handler
 * that calls the helper under test.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { unlinkSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import { setImmediate } from 'node:timers/promises';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { canalSeguro, corpoDe, enviarArquivo, responder } from './http.ts';

/** The address of a server that lives as long as this test process. */
async function servir(atender: RequestListener): Promise<string> {
  // Port 0 lets the system pick a free one, so the address is known only after `listening`.
  const servidor = createServer(atender).listen(0, '127.0.0.1');
  after(() => servidor.close());
  await esperar('the server to listen', once(servidor, 'listening'));
  return `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
}

test('a body is a JSON record of at most 64 MiB, and whoever sends more still gets the answer', async () => {
  const endereco = await servir(async (req, resposta) => {
    try {
      responder(resposta, 200, Object.keys(await corpoDe(req)).join());
    } catch (erro) {
      const { status, message } = erro as Error & { status: number };
      responder(resposta, status, message);
    }
  });
  const invalido = 'o corpo da requisição não é JSON válido';
  // Exactly the limit of 64 MiB: a small record followed by spaces, which JSON allows. One more
  // space must give 413.
  const cheio = Buffer.alloc(67_108_864, ' ');
  cheio.write('{"a":1}');
  // Depth counts from the outermost record. 64 nested records pass, since the number within them
  // is no level of its own; a record around 64 arrays makes 65 and is refused.
  const casos: [corpo: string | Buffer, status: number, resposta: string][] = [
    ['', 200, ''],
    [' \n', 200, ''],
    ['{"a":1,"é":{}}', 200, 'a,é'],
    ['{"a":', 400, invalido],
    [`${'{"a":'.repeat(64)}1${'}'.repeat(64)}`, 200, 'a'],
    [`{"a":${'['.repeat(64)}${']'.repeat(64)}}`, 400, 'o corpo da requisição passa de 64 níveis'],
    [
      '{"trilhas":[{"toString":1}]}',
      400,
      'o corpo da requisição tem um campo "toString", nome que não pode ser usado',
    ],
    ['[{}]', 400, 'o corpo da requisição não é um objeto JSON'],
    [cheio, 200, 'a'],
    [Buffer.concat([cheio, Buffer.from(' ')]), 413, 'o corpo da requisição passa de 64 MB'],
  ];
  for (const [corpo, status, esperada] of casos) {
    // Not by `fetch`, which copies such a body several times.
    const pedido = request(endereco, { method: 'POST' }).end(corpo);
    const [resposta] = await esperar('the answer', once(pedido, 'response'));
    assert.deepEqual([resposta.statusCode, await text(resposta)], [status, esperada], esperada);
  }
});

test('a client that leaves ends the reading, and a reading that fails cuts the connection', async () => {
  // It never ends by itself, so a `close` can only come from being destroyed. The handler reads
  // the variable at each request, and so pipes the second stream later on.
  let fluxo = new Readable({ read: () => {} });
  const endereco = await servir((_, resposta) => {
    // More than is ever sent: when the connection is cut, the client knows that the body is
    // incomplete.
    resposta.setHeader('Content-Length', 100);
    canalSeguro(fluxo, resposta);
  });
  // Headers leave along with the first bytes, and `fetch` waits for the headers.
  fluxo.push('início');
  const saida = new AbortController();
  await fetch(endereco, { signal: saida.signal });
  saida.abort();
  await esperar('the reading to end', once(fluxo, 'close'));

  fluxo = new Readable({ read: () => {} });
  fluxo.push('início');
  const resposta = await fetch(endereco);
  fluxo.destroy(new Error('disk gone'));
  await assert.rejects(resposta.text());
});

test('a file that is cleared while it is asked for is either sent whole or not there', async () => {
  const endereco = await servir(async (req, resposta) => {
    const arquivo = join(pastaDeTeste(), `cleared-${req.url?.slice(1)}`);
    writeFileSync(arquivo, 'film');
    // The turns that pass before it goes reach from before the first look at it to after its opening.
    const turnos = Number(req.url?.slice(1));
    // An error becomes a 500 whose text the pattern below doesn't match, so a file that goes
    // between the look and the opening must count as not there.
    const respondido = enviarArquivo(req, resposta, arquivo, { tipo: 'video/mp4' }).then(
      (ha) => ha || responder(resposta, 404, 'gone'),
      (erro) => responder(resposta, 500, String(erro)),
    );
    // Each round lets the event loop turn once. With 0 the file is deleted right after the call
    // has begun.
    for (let i = 0; i < turnos; i++) await setImmediate();
    unlinkSync(arquivo);
    await respondido;
  });
  // The path carries the number of turns, which also gives each request a file of its own.
  for (let i = 0; i < 240; i++) assert.match(await (await fetch(`${endereco}/${i}`)).text(), /^(film|gone)$/);
});
