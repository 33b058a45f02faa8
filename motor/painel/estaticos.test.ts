/*
 * Serves a small page folder through `servirPagina` on a real HTTP server and compares status,
 * type, caching and body for each path. Files are also laid beside the folder, to show that paths
 * leading out of it find nothing.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { after, test } from 'node:test';
import { esperar } from '../../testes/esperar.ts';
import { pastaDeTeste } from '../../testes/midia.ts';
import { servirPagina } from './estaticos.ts';

test('the page folder gives its files, always fresh, and nothing beside it', async () => {
  const pagina = join(pastaDeTeste(), 'pagina');
  // The neighbour's name begins with that of the page folder, so comparing the bare start of the
  // path would let it through.
  for (const pasta of ['app', '../pagina-velha']) mkdirSync(join(pagina, pasta), { recursive: true });
  // Every file contains its own name, so the body tells which one was served.
  for (const arquivo of ['index.html', 'app/tela.js', 'app/A.JS', '../pagina-velha/x.js', '../x.js'])
    writeFileSync(join(pagina, arquivo), arquivo);
  const servidor = createServer((req, resposta) => servirPagina(req.url!, resposta, pagina)).listen(0);
  after(() => servidor.close());
  await esperar('the server to listen', once(servidor, 'listening'));
  const { port } = servidor.address() as AddressInfo;

  // The extension is matched by case: `A.JS` is served, but as plain bytes. A folder is not found,
  // with or without the final slash.
  const casos: [caminho: string, tipo: string, corpo: string][] = [
    ['/', 'text/html; charset=utf-8', 'index.html'],
    ['/app/tela.js', 'text/javascript; charset=utf-8', 'app/tela.js'],
    ['/app/A.JS', 'application/octet-stream', 'app/A.JS'],
    ...[
      '/app',
      '/app/',
      '/nada.js',
      '/../x.js',
      '/../pagina-velha/x.js',
      `/${join(pagina, 'index.html')}x`,
    ].map((caminho): [string, string, string] => [caminho, 'text/plain', 'não encontrado']),
  ];
  for (const [caminho, tipo, corpo] of casos) {
    const [resposta] = await esperar(
      `the answer to ${caminho}`,
      once(request({ port, path: caminho }).end(), 'response'),
    );
    // None of the files served here is `text/plain`, so that type marks the rows that expect a
    // 404.
    const achado = tipo !== 'text/plain';
    assert.equal(resposta.statusCode, achado ? 200 : 404, caminho);
    assert.equal(resposta.headers['content-type'], tipo, caminho);
    // A 404 carries no caching header at all.
    assert.equal(
      resposta.headers['cache-control'],
      achado ? 'no-store, no-cache, must-revalidate' : undefined,
      caminho,
    );
    assert.equal(await text(resposta), corpo, caminho);
  }
});
