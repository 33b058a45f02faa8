/*
 * Runs a copy of the shell script twice against a local HTTP server that notes each requested
 * name. At first the server withholds one network and garbles another; then it serves them all.
 * Exit code, error text, installed files and requests show that the second run completes the
 * first.
 */
import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { raiz } from '../motor/lib/sistema/plataforma.ts';
import { rodarPrograma } from '../motor/lib/sistema/processo.ts';
import { esperar, PRAZO_LONGO } from '../testes/esperar.ts';

test('only noise networks with the right digest are installed, and the next run fetches the rest', async (t) => {
  const copia = mkdtempSync(join(tmpdir(), 'raiz-'));
  const script = join(copia, 'ferramentas', 'instalar-neural.sh');
  mkdirSync(join(copia, 'ferramentas'));
  // The real networks are not in this repository, so the copy expects the digest of a text in their place.
  const original = readFileSync(join(raiz(), 'ferramentas', 'instalar-neural.sh'), 'utf8');
  // Each 64-digit digest becomes that of `rede`, so a body of `rede` passes and `outra` doesn't.
  writeFileSync(script, original.replace(/[0-9a-f]{64}/g, createHash('sha256').update('rede').digest('hex')));

  let comFalhas = true;
  const pedidas: string[] = [];
  const fonte = createServer(({ url = '' }, resposta) => {
    const nome = basename(url);
    pedidas.push(nome);
    if (comFalhas && nome === 'bd.rnnn') resposta.writeHead(404).end();
    else resposta.end(comFalhas && nome === 'mp.rnnn' ? 'outra' : 'rede');
  }).listen(0, '127.0.0.1');
  t.after(() => fonte.close());
  // Port 0 lets the system choose, and the number can be read only once the server listens.
  await esperar('the source to listen', once(fonte, 'listening'));
  const env = { ...process.env, QB_REDES_TESTE: `http://127.0.0.1:${(fonte.address() as AddressInfo).port}` };
  const instalar = () => rodarPrograma('bash', [script, 'redes'], { env, timeout: PRAZO_LONGO });
  const instaladas = () => readdirSync(join(copia, 'recursos', 'rnnoise'));

  const { status, stderr } = await instalar();
  assert.deepEqual([status, instaladas()], [1, ['cb.rnnn', 'sh.rnnn']]);
  // The `s` flag lets `.` cross line breaks, so the three messages may stand on separate lines but
  // must keep this order.
  assert.match(stderr, /resposta 404.*SHA-256 não confere.*Faltam redes de ruído: bd.rnnn mp.rnnn\./s);

  comFalhas = false;
  assert.equal((await instalar()).status, 0);
  // The first run made four requests, two of them in vain; what follows those four must be just
  // the two missing names.
  assert.deepEqual([instaladas().length, pedidas.slice(4)], [4, ['bd.rnnn', 'mp.rnnn']]);
  assert.equal(readFileSync(join(copia, 'recursos', 'rnnoise', 'bd.rnnn'), 'utf8'), 'rede');
});
