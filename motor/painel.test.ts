/*
 * Runs the engine as a real process and checks over HTTP what it answers, refuses and survives.
 * One engine is started before the tests and shared through `motor`; `enviar` sends it a raw
 * request, and `pedir` also reads the body to its end and takes the error text out of it. The
 * media it should serve is written to the Downloads folder of the home directory. Tests that
 * occupy ports, close pipes or end the process start engines of their own, so the shared one stays
 * up for the others.
 */
import assert from 'node:assert/strict';
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, rmdirSync, truncateSync, writeFileSync } from 'node:fs';
import { type IncomingHttpHeaders, type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http';
import { createServer, type Server } from 'node:net';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { after, before, test } from 'node:test';
import { esperar } from '../testes/esperar.ts';
import { type Motor, PAINEL, subirMotor } from '../testes/motor.ts';
import { arquivoConfig } from './lib/sistema/pastas.ts';
import { portaPedida } from './painel/partida.ts';

const MIDIA = join(homedir(), 'Downloads');
/**
 * The space, the accent and the upper-case extension are part of the test: the path must survive
 * the encoding in the query, and the type must still come out as video/mp4.
 */
const VIDEO = join(MIDIA, 'três mil.MP4');
const MARCA = { 'X-Quobrin': '1' };

let motor: Motor;

before(async () => {
  mkdirSync(MIDIA, { recursive: true });
  // Each byte tells its position modulo 251, so a piece cut at the wrong offset shows in its
  // content and not only in its length.
  writeFileSync(VIDEO, Buffer.from(Array.from({ length: 3000 }, (_, i) => i % 251)));
  motor = await subirMotor();
});
after(() => motor.parar());

type Resposta = { status: number; cabecalhos: IncomingHttpHeaders; corpo: Buffer; erro: unknown };

/** A request with exactly these headers and this target, which no browser or `fetch` would send. */
async function enviar(
  alvo: string,
  cabecalhos: OutgoingHttpHeaders = {},
  method = 'GET',
): Promise<IncomingMessage> {
  // Headers of the caller come after the default host and replace it, which is how a case sends a
  // foreign or an empty one.
  const pedido = request({
    port: motor.porta,
    host: '127.0.0.1',
    path: alvo,
    method,
    headers: { host: 'localhost', ...cabecalhos },
    setHost: false,
  });
  // `once` also rejects when the request emits an error, so a refused or reset connection fails
  // the test. The answer comes back with its body unread; the caller has to consume it.
  const [resposta] = await esperar(`the answer to ${alvo}`, once(pedido.end(), 'response'));
  return resposta;
}

async function pedir(...pedido: Parameters<typeof enviar>): Promise<Resposta> {
  const resposta = await enviar(...pedido);
  const corpo = await buffer(resposta);
  // Refusals come as JSON with an `erro` field or as plain text, and both end up in `erro`. For a
  // served film it is just the bytes read as text, of no use to compare.
  const json = resposta.headers['content-type']?.startsWith('application/json');
  const erro = json ? JSON.parse(corpo.toString()).erro : corpo.toString();
  return { status: resposta.statusCode!, cabecalhos: resposta.headers, corpo, erro };
}

const deVideo = (arquivo: string): string => `/api/video?f=${encodeURIComponent(arquivo)}`;

test('only the page of this machine gets an answer', async () => {
  const origem = 'origem não autorizada';
  const marca = 'requisição sem a marca do painel';
  const midia = 'mídia pedida de fora do painel';
  const pasta =
    'este arquivo não está numa pasta que o Quobrin abriu (mídia: projeto, entregas, pastas de vídeo ou pasta escolhida no seletor)';
  // Without `erro` only the status is compared. The rows also fix the order of the checks:
  // `/api/nada` without the mark is 403, and 404 only with it. Extra leading slashes and `..` are
  // resolved before the route is looked up, but `%70` is not decoded. In `/\[` the backslash
  // counts as a second slash, which makes `[` an invalid host name. Of two `f` parameters the last
  // one counts, so a permitted path in front doesn't help. Video is judged by `sec-fetch-site`
  // instead of the mark, and `same-site` is refused even with it.
  const casos: [
    alvo: string,
    cabecalhos: OutgoingHttpHeaders,
    status: number,
    erro?: string,
    metodo?: string,
  ][] = [
    ['/api/pastas', { ...MARCA, host: 'localhost:4318' }, 200],
    ['/api/pastas', { ...MARCA, host: '127.0.0.1' }, 200],
    ['/api/pastas', { ...MARCA, host: '[::1]:4318' }, 200],
    ['/api/pastas', { ...MARCA, host: 'LOCALHOST' }, 403, origem],
    ['/api/pastas', { ...MARCA, host: 'localhost.exemplo.com' }, 403, origem],
    ['/api/pastas', { ...MARCA, host: '' }, 403, origem],
    ['/api/pastas', { ...MARCA, origin: 'null' }, 200],
    ['/api/pastas', { ...MARCA, origin: 'http://127.0.0.1:9' }, 200],
    ['/api/pastas', { ...MARCA, origin: 'https://[::1]' }, 200],
    ['/api/pastas', { ...MARCA, origin: 'http://127.0.0.1:9/x' }, 403, origem],
    ['/api/pastas', { ...MARCA, origin: 'http://exemplo.com' }, 403, origem],
    ['/api/pastas', { ...MARCA, origin: 'file://localhost' }, 403, origem],
    ['/api/pastas', { 'X-Quobrin': '' }, 403, marca],
    ['/api/nada', {}, 403, marca],
    ['/api/nada', MARCA, 404, 'não encontrado'],
    ['/pagina', { origin: 'http://exemplo.com' }, 403, origem],
    ['/pagina', {}, 404, 'não encontrado'],
    ['/pagina', {}, 404, 'não encontrado', 'POST'],
    ['///api/pastas', MARCA, 200],
    ['/api/x/../pastas?f=/etc/passwd', MARCA, 200],
    ['/api/%70astas', MARCA, 404, 'não encontrado'],
    ['/\\[', MARCA, 400, 'endereço inválido'],

    [deVideo(VIDEO), {}, 200],
    [deVideo(VIDEO), { 'sec-fetch-site': 'same-origin' }, 200],
    [deVideo(VIDEO), { 'sec-fetch-site': 'none' }, 200],
    [deVideo(VIDEO), { ...MARCA, 'sec-fetch-site': 'same-site' }, 403, midia],
    [deVideo(VIDEO), { 'sec-fetch-site': 'cross-site' }, 403, midia],
    [deVideo('/etc/x.mp4'), { 'sec-fetch-site': 'cross-site' }, 403, midia],
    ['/api/video', {}, 403, pasta],
    [deVideo('/etc/passwd'), {}, 403, pasta],
    [deVideo('/etc/x.mp4'), {}, 403, pasta],
    [`${deVideo(VIDEO)}&f=/etc/x.mp4`, {}, 403, pasta],
    [deVideo(join(MIDIA, 'não há.mp4')), {}, 404, 'x'],
  ];
  for (const [alvo, cabecalhos, status, erro, metodo] of casos) {
    const resposta = await pedir(alvo, cabecalhos, metodo);
    const caso = `${alvo} ${JSON.stringify(cabecalhos)}`;
    assert.equal(resposta.status, status, caso);
    if (erro) assert.equal(resposta.erro, erro, caso);
    // Refusals and served films carry the header too; the answer to an unreadable address is the
    // one expected without it.
    assert.equal(resposta.cabecalhos['x-frame-options'], status === 400 ? undefined : 'DENY', caso);
  }
});

test('what a route refuses is told as it is, and what fails in the engine as such', async () => {
  const mudarConfig = async (body: string): Promise<unknown[]> => {
    const endereco = `http://127.0.0.1:${motor.porta}/api/config`;
    const resposta = await fetch(endereco, { method: 'POST', headers: MARCA, body });
    return [resposta.status, await resposta.json()];
  };
  assert.deepEqual(await mudarConfig('{'), [400, { erro: 'o corpo da requisição não é JSON válido' }]);
  // Settings that can't be read are not replaced.
  mkdirSync(arquivoConfig());
  // A folder in the place of the settings file makes reading fail for any account, even root,
  // which a change of modes would not.
  const falha = 'o motor não conseguiu atender: EISDIR: illegal operation on a directory, read';
  assert.deepEqual(await mudarConfig('{}'), [500, { erro: falha }]);
  // The engine is shared, so the obstacle has to go before a later request needs the settings.
  rmdirSync(arquivoConfig());
});

test('a client that is still sending gets the refusal, not a reset', async () => {
  // The body is far larger than the socket buffers, so the client is still writing when the
  // refusal comes. Closing a connection with unread data can reset it and lose the answer, in
  // which case `once` would reject.
  const headers = { connection: 'close' };
  const pedido = request({ port: motor.porta, path: '/api/config', method: 'POST', headers });
  const [resposta] = await esperar('the refusal', once(pedido.end(Buffer.alloc(20_000_000)), 'response'));
  // The refusal is for the missing mark, which can be judged before any of the body is read.
  assert.equal(resposta.statusCode, 403);
});

test('a player gets the piece of a film that it asks for', async () => {
  const grande = join(MIDIA, 'grande.mov');
  writeFileSync(grande, '');
  // Extends the empty file to its size without writing ten megabytes; here only the lengths
  // matter.
  truncateSync(grande, 10_000_000);
  const vazio = join(MIDIA, 'vazio.wav');
  writeFileSync(vazio, '');

  // Both ends of a range are inclusive. An open one is cut after 2097152, so `bytes=0-` yields
  // 2097153 bytes and the player has to ask again. `-500` means the last 500 bytes, from 3000 -
  // 500 = 2500 to 2999. A suffix longer than the file starts at 0, and an end past the file
  // becomes its last byte: 100 to 2999 are 2900 bytes.
  const servidos: [arquivo: string, range: string, intervalo: string, bytes: number][] = [
    [grande, 'bytes=0-', 'bytes 0-2097152/10000000', 2_097_153],
    [grande, 'bytes=9999999-', 'bytes 9999999-9999999/10000000', 1],
    [VIDEO, 'bytes=-500', 'bytes 2500-2999/3000', 500],
    [VIDEO, 'bytes=-999999', 'bytes 0-2999/3000', 3000],
    [VIDEO, 'bytes=100-999999', 'bytes 100-2999/3000', 2900],
  ];
  for (const [arquivo, range, intervalo, bytes] of servidos) {
    const { status, cabecalhos, corpo } = await pedir(deVideo(arquivo), { range });
    assert.deepEqual([status, cabecalhos['content-range'], corpo.length], [206, intervalo, bytes], range);
  }
  // Crosses the point where the pattern starts again: 250 % 251 is 250, 251 % 251 is 0 and 252 %
  // 251 is 1.
  assert.deepEqual([...(await pedir(deVideo(VIDEO), { range: 'bytes=250-252' })).corpo], [250, 0, 1]);

  // In order: an empty suffix, an end before its start, two ranges at once, a start just past the
  // last byte 2999, no number at all, a sign, and another unit.
  const recusados = [
    'bytes=-0',
    'bytes=5-2',
    'bytes=0-1,4-5',
    'bytes=3000-',
    'bytes=-',
    'bytes=+1-',
    'itens=0-',
  ];
  for (const range of recusados) {
    const { status, cabecalhos, erro } = await pedir(deVideo(VIDEO), { range });
    // The content-range of a refusal names no piece, only the size of the file.
    assert.deepEqual(
      [status, cabecalhos['content-range'], erro],
      [416, 'bytes */3000', 'intervalo fora do arquivo'],
      range,
    );
  }
  // An empty file has no byte 0, so even the widest range lies outside it.
  assert.equal((await pedir(deVideo(vazio), { range: 'bytes=0-' })).status, 416);

  // Without a range the whole file is announced with status 200. HEAD gives the same length as GET
  // would, but no body.
  const inteiros: [arquivo: string, metodo: string, tipo: string, tamanho: string, bytes: number][] = [
    [VIDEO, 'GET', 'video/mp4', '3000', 3000],
    [vazio, 'GET', 'audio/wav', '0', 0],
    [grande, 'HEAD', 'video/quicktime', '10000000', 0],
  ];
  for (const [arquivo, metodo, tipo, tamanho, bytes] of inteiros) {
    const { status, cabecalhos, corpo } = await pedir(deVideo(arquivo), {}, metodo);
    const { 'content-type': deTipo, 'content-length': deTamanho, 'accept-ranges': aceita } = cabecalhos;
    assert.deepEqual(
      [status, deTipo, deTamanho, aceita, corpo.length],
      [200, tipo, tamanho, 'bytes', bytes],
      arquivo,
    );
  }
});

test('a film that shrinks while it is sent cuts the connection instead of keeping the player waiting', async () => {
  const filme = join(MIDIA, 'encolhe.mkv');
  writeFileSync(filme, '');
  // More than the buffers between the engine and this client can take in.
  truncateSync(filme, 200_000_000);
  // Returns once the headers are there, when the full 200000000 bytes have been promised. Nobody
  // reads the body yet, so the engine is held up with most of the file still unsent.
  const resposta = await enviar(deVideo(filme));
  truncateSync(filme, 0);
  // Node reports a body that ends before its announced length with this code. If the engine left
  // the connection open, `buffer` would never settle.
  await assert.rejects(buffer(resposta), { code: 'ECONNRESET' });
});

test('a busy port leads to the next free one, and after thirteen the engine gives up', async () => {
  // Below those from which the system takes its own: nobody else opens or closes one of them meanwhile.
  const port = 20_000 + 13 * (process.pid % 900);
  const primeira = await ocupar(port);
  // The empty argument list leaves the choice to the variable, since a port among the arguments
  // would win over it.
  const outro = await subirMotor({ QUOBRIN_PORTA: String(port) }, []);
  // Other programs may hold some of the following ports, so any of the twelve will do.
  assert.ok(outro.porta > port && outro.porta <= port + 12);
  assert.match(outro.texto(), new RegExp(`   porta ${port} ocupada, tentando ${port + 1}…`));
  assert.match(outro.texto(), new RegExp(`^🎞  QUOBRIN · http://localhost:${outro.porta}$`, 'm'));
  // Stopped before the block is filled, or its port could become free just when the next engine
  // tries it.
  await outro.parar();

  // A port that can't be taken is already in use by someone else, which serves the test as well;
  // hence null instead of a failure.
  const demais = await Promise.all(
    Array.from({ length: 12 }, (_, i) => ocupar(port + 1 + i).catch(() => null)),
  );
  await assert.rejects(subirMotor({}, [`--porta=${port}`]), /code 1 .*❌ o QUOBRIN não conseguiu subir: /s);
  // Servers left listening would keep the test process from ending.
  for (const servidor of [primeira, ...demais]) servidor?.close();
});

async function ocupar(porta: number): Promise<Server> {
  const servidor = createServer().listen(porta, '127.0.0.1');
  // A port in use emits `error`, which makes `once` reject; the caller that fills the block relies
  // on that.
  await esperar('the server to listen', once(servidor, 'listening'));
  return servidor;
}

test('the engine goes on when nobody reads what it says, and ends with the process that started it', async () => {
  const outro = await subirMotor();
  // With the reading ends gone, whatever the engine writes fails, and an unhandled error of that
  // kind would end it.
  for (const saida of [outro.processo.stdout, outro.processo.stderr]) saida?.destroy();
  // Each refusal is written to the closed output.
  for (let vez = 0; vez < 3; vez++) assert.equal((await outro.pedir('/api/revelar?f=/etc/x')).status, 403);
  // Listens before disconnecting, so that the exit can't be missed. Code 0 with no signal means
  // that the engine ended by itself.
  const fim = once(outro.processo, 'exit');
  outro.processo.disconnect();
  assert.deepEqual(await esperar('the engine to end', fim), [0, null]);

  // Port 0 lets the system choose a free one. The channel closes right after the fork, so the
  // engine has to notice a parent that was gone before it got to listen.
  const orfao = fork(PAINEL, ['--porta=0'], { silent: true });
  orfao.disconnect();
  assert.deepEqual(
    await esperar('the orphaned engine to end', once(orfao, 'exit')),
    [0, null],
    'before it was ready',
  );
});

test('the engine ends when the process that started it asks', async () => {
  const pedida = fork(PAINEL, ['--porta=0'], { silent: true });
  // Sent right after the fork, so the request may be there before the engine has finished
  // starting.
  pedida.send({ encerrar: true });
  assert.deepEqual(await esperar('the engine to end', once(pedida, 'exit')), [0, null]);
});

test('the port comes from the argument, then the environment, then the house', () => {
  // An empty value counts as none, and the first of two arguments wins. Zero is a valid choice and
  // doesn't fall through to the variable. An argument that is no number leads to 4318, not to the
  // 6000 of the environment.
  const casos: [argumentos: string[], env: string | undefined, porta: number][] = [
    [[], undefined, 4318],
    [['--porta='], '', 4318],
    [['x', '--porta=5000', '--porta=1'], '6000', 5000],
    [['--porta='], '6000', 6000],
    [['--porta=0'], '6000', 0],
    [['--porta=abc'], '6000', 4318],
  ];
  for (const [argumentos, env, porta] of casos)
    assert.equal(portaPedida(argumentos, { QUOBRIN_PORTA: env }), porta);
});
