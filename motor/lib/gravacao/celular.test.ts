/*
 * Plays the phone's part in a filming session: it opens sessions through the module, sends the
 * requests of the phone's page over the network, and looks at the answers and at the files left in
 * the folder of takes. The usual path is a session, its page, a start, numbered slices and then a
 * stop or a cancel. Sessions and their server are shared by the whole module, so each test ends
 * with all of them closed and the folder removed. Where time matters the clock is mocked and moved
 * by hand.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { appendFileSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { type AddressInfo, connect, createServer } from 'node:net';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { doCelular, enviarFilme, fingirRedes } from '../../../testes/celular.ts';
import { esperar, PRAZO_LONGO } from '../../../testes/esperar.ts';
import { deLado, midia, pastaDeTeste, video } from '../../../testes/midia.ts';
import { lerVideoCinza } from '../analise/oraculos/cinza.ts';
import { sondar } from '../programas/sonda.ts';
import { sessaoDe } from './celular/sessoes.ts';
import * as celular from './celular.ts';
import { gravacoesEmCurso } from './ocupado.ts';
import { pastaDosTakes } from './take-de-video.ts';

const MINUTO = 60_000;
/**
 * The 4.5 must come back as `inicioNaLinha` of the finished take, and the name shows up in the
 * file's name as `Aula-1`.
 */
const abrir = () => celular.iniciarSessao({ nome: 'Aula 1.qbrn', de: 4.5, porta: 0 });
/**
 * Throws while the folder doesn't exist, and `afterEach` removes it: call it only once a session
 * of the same test has stored something.
 */
const arquivos = () => readdirSync(pastaDosTakes()).map((nome) => join(pastaDosTakes(), nome));

/** Of odd size and with 12 frames a second, as a phone in poor light may send it. */
const filme = async () =>
  readFileSync(
    await midia('fone.webm', [
      ...['-f', 'lavfi', '-i', 'testsrc=s=161x91:r=12:d=1', '-f', 'lavfi', '-i', 'sine=d=1'],
      ...['-c:v', 'libvpx', '-c:a', 'libopus', '-live', '1'],
    ]),
  );

// One loopback address and two that a phone could reach; the order of the last two matters to the
// links expected below.
beforeEach(() => fingirRedes('127.0.0.1', '100.64.0.3', '172.20.0.9'));
afterEach(() => {
  // The sessions end before their folder goes, since several tests leave one open.
  celular.encerrarTudo();
  rmSync(pastaDosTakes(), { recursive: true, force: true });
});

test('sessions share one server, on a free port, which is open only as long as they are', async (t) => {
  // Really holds a port, so that the first session has to move on to a higher one instead of
  // failing.
  const ocupante = createServer().listen(0, '0.0.0.0');
  t.after(() => ocupante.close());
  await once(ocupante, 'listening');
  const { port: ocupada } = ocupante.address() as AddressInfo;
  const avisos: unknown[] = [];
  celular.aoMudar((rede) => avisos.push(rede?.porta));

  // Both start at once, so the second may come while the server is still opening; they must still
  // end up on one port.
  const [a, b] = await Promise.all([celular.iniciarSessao({ porta: ocupada }), celular.iniciarSessao()]);
  assert.ok(a.porta! > ocupada);
  assert.deepEqual(celular.aberto(), { porta: a.porta, sessoes: 2 });
  // Ten characters without I, O, 0 and 1, which are easily confused when typed by hand.
  assert.match(b.token, /^[A-HJ-NP-Z2-9]{10}$/);
  assert.deepEqual(b.urls, [
    `https://172.20.0.9:${a.porta}/c/${b.token}`,
    `https://100.64.0.3:${a.porta}/c/${b.token}`,
  ]);

  // 0x16 is the first byte of a TLS handshake, so the server tries one and fails. Without the
  // error handler a reset connection would end the test run, and `resume` discards any answer so
  // that the socket can close.
  connect(a.porta!, '127.0.0.1')
    .on('error', () => {})
    .end('\x16, but no handshake')
    .resume();
  await esperar('the failed handshake to be written down', () => celular.diagnostico().errosTls.length);
  const digitado = `127.0.0.1:${a.porta}/c/${a.token}`;
  // The redirect is not followed, because the answer itself is what counts: plain HTTP on the same
  // port is sent on to HTTPS.
  const { status, headers } = await fetch(`http://${digitado}`, { redirect: 'manual' });
  assert.deepEqual([status, headers.get('location')], [307, `https://${digitado}`]);
  assert.equal(await celular.cancelar(a.id), true);
  assert.equal((await doCelular(b, '/estado')).status, 200);
  await celular.cancelar(b.id);
  // Only the last session to go closes the server. Two sessions made just one notice of opening,
  // and the `undefined` is the notice of closing.
  assert.deepEqual([celular.aberto(), avisos], [null, [a.porta, undefined]]);

  fingirRedes('127.0.0.1');
  await assert.rejects(abrir(), /não achei a rede Wi-Fi/);
});

test('slices are stored once each and in order, and a cancel deletes them', async () => {
  const sessao = await abrir();
  const pedaco = async (n: unknown, corpo: string) => {
    const { status, texto } = await doCelular(sessao, `/chunk?n=${n}`, corpo);
    return [status, JSON.parse(texto)];
  };
  assert.throws(() => celular.gravar(sessao.id), /ainda não abriu o link/);
  assert.deepEqual(await pedaco(0, 'a'), [409, { erro: 'a gravação não está aberta' }]);

  // A token typed in small letters is accepted, and the page carries it in its proper form.
  const pagina = await doCelular({ ...sessao, token: sessao.token.toLowerCase() });
  assert.ok(pagina.texto.includes(`"${sessao.token}"`));
  assert.match(`${pagina.cabecalhos['content-security-policy']}`, /^default-src 'none'/);
  await doCelular(sessao, '/info', '{"mime":"video/MP4"}');
  // One byte above 4096: the connection is cut rather than answered.
  await assert.rejects(doCelular(sessao, '/info', ' '.repeat(4097)), { code: 'ECONNRESET' });
  const { estado, dispositivo } = celular.gravar(sessao.id);
  assert.deepEqual([estado, dispositivo, gravacoesEmCurso().length], ['gravando', 'Fone  1', 1]);

  // The same slice three times at once, as from a phone that retries; the file's content below
  // shows that it was written once.
  await Promise.all([pedaco(0, 'aa'), pedaco(0, 'aa'), pedaco(0, 'aa')]);
  const [bruto] = arquivos();
  assert.match(bruto!, /Aula-1-celular-\d{4}(-\d\d){5}\.parcial\.mp4$/);
  // What a write leaves behind that a full disk cut short.
  appendFileSync(bruto!, 'b');
  // Slice 1 has to replace the stray byte, not follow it. A repeated slice is confirmed without
  // being written, so the phone can go on, and a gap is refused with the number that is expected
  // next.
  const casos: [n: unknown, corpo: string, status: number, resposta: object][] = [
    [1, 'bb', 200, { ok: true, esperado: 2 }],
    [0, 'xx', 200, { ok: true, duplicado: true, esperado: 2 }],
    [3, 'xx', 409, { erro: 'pedaço fora de ordem', esperado: 2 }],
    ['-1', 'xx', 400, { erro: 'pedaço sem número' }],
    [2, '', 400, { erro: 'pedaço vazio' }],
  ];
  for (const [n, corpo, ...resposta] of casos) assert.deepEqual(await pedaco(n, corpo), resposta);
  // One byte short of 6 GiB, so that two more bytes pass the limit without gigabytes being sent.
  sessaoDe(sessao.id)!.bytes = 6_442_450_943;
  assert.deepEqual(await pedaco(2, 'xx'), [413, { erro: 'passou do limite da sessão' }]);
  assert.equal(readFileSync(bruto!, 'utf8'), 'aabb');
  assert.equal((await doCelular(sessao, '/estado')).texto, '{"comando":"gravar","pedacos":2}');

  await celular.cancelar(sessao.id);
  assert.deepEqual([arquivos(), gravacoesEmCurso()], [[], []]);
});

test('the page that was opened last before the start films, and the others are told that theirs has ended', async (t) => {
  // Long ago, so that what it asks in vain counts for no other test.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() - 10 * MINUTO });
  const sessao = await abrir();
  const estadoDe = async (pagina: number) => (await doCelular(sessao, `/estado?pagina=${pagina}`)).status;
  for (const pagina of [1, 2]) {
    const { texto } = await doCelular(sessao);
    assert.ok(texto.includes(`"${pagina}"`));
  }
  t.mock.timers.tick(6000);
  assert.throws(() => celular.gravar(sessao.id), /^Error: acorde a tela do celular$/);
  // The order matters: the answer to page 2 is also its sign of life, without which the next start
  // would be refused like the one above.
  assert.deepEqual([await estadoDe(1), await estadoDe(2)], [404, 200]);
  celular.gravar(sessao.id);
  await doCelular(sessao, '/iniciou?pagina=2', '');
  // A page opened after the start becomes number 3 and gets 404, while page 2 keeps filming.
  await doCelular(sessao);
  assert.deepEqual([await estadoDe(2), await estadoDe(3)], [200, 404]);

  const aviso = () => celular.estado(sessao.id)?.aviso ?? '';
  // Four cases follow: silence before the first slice, a page that asks but sends nothing, a slice
  // that clears the warning, and silence after a slice.
  t.mock.timers.tick(6000);
  assert.match(aviso(), /^acorde a tela/);
  await estadoDe(2);
  assert.match(aviso(), /^o celular parou de gravar$/);
  await doCelular(sessao, '/chunk?n=0', 'aa');
  assert.equal(aviso(), '');
  t.mock.timers.tick(6000);
  assert.match(aviso(), /continua gravando e envia o resto/);

  await estadoDe(2);
  await celular.cancelar(sessao.id);
  // The phone still hears that it is over.
  assert.equal(await estadoDe(2), 404);
  // The port outlives the cancel for a while, or the page could not have been told.
  await esperar('the port to close', () => !celular.aberto());
});

test('a stop makes one measured take, which says so when the end is missing', async () => {
  const [inteira, cortada] = await Promise.all([abrir(), abrir()]);
  const total = await enviarFilme(inteira, await filme(), 6000);
  await enviarFilme(cortada, await filme(), 6000);
  // The stops are left pending, because they wait for the phone's `/fim`, which is sent further
  // down.
  const paradas = Promise.all([
    celular.parar(inteira.id),
    celular.parar(inteira.id),
    celular.parar(cortada.id),
  ]);
  // With a stop pending, neither a late report from the phone nor another `gravar` puts the
  // session back to `gravando`.
  await doCelular(inteira, '/iniciou', '');
  assert.equal(celular.gravar(inteira.id).estado, 'conectado');
  // Announces more than was sent, so this take must count as interrupted.
  await doCelular(cortada, `/fim?total=${total + 1}`, '');
  await doCelular(inteira, `/fim?total=${total}`, '');
  // It comes too late to take anything from the stop.
  await celular.cancelar(cortada.id);

  const [take, repetido, incompleto] = await esperar('the conversions', paradas, PRAZO_LONGO);
  // The very same object: the second stop joins the first instead of converting again.
  assert.equal(repetido, take);
  const { estado, largura, altura, fps, temAudio, inicioNaLinha, interrompida, origem } = take;
  // The 161x91 picture loses a column and a row, as common video formats need even sides, and 12
  // frames a second become 30.
  assert.deepEqual(
    [estado, largura, altura, fps, temAudio, inicioNaLinha, interrompida, origem],
    ['pronto', 160, 90, 30, true, 4.5, false, 'celular'],
  );
  assert.ok(Math.abs(take.duracao - 1) < 0.15, `${take.duracao}`);
  assert.deepEqual([incompleto.estado, incompleto.interrompida], ['pronto', true]);
  assert.match(`${incompleto.aviso}`, /caiu antes do fim/);
  // The raw files are gone once their conversions exist.
  assert.deepEqual(arquivos().sort(), [take.arquivo, incompleto.arquivo].sort());
  await esperar('the session to close itself', () => !celular.aberto());
  await assert.rejects(celular.parar(inteira.id), /não existe \(já acabou\?\)/);
});

test('what is filmed after the phone was turned keeps its shape', async () => {
  const partes = await Promise.all(
    ['320x180', '180x320'].map((s, i) =>
      midia(`virado-${i}.webm`, [
        ...['-f', 'lavfi', '-i', `color=white:s=${s}:r=10:d=1`, '-f', 'lavfi', '-i', 'sine=d=1'],
        ...['-c:v', 'libvpx', '-c:a', 'libopus'],
      ]),
    ),
  );
  const lista = join(pastaDeTeste(), 'virado.txt');
  writeFileSync(lista, partes.map((parte) => `file '${parte}'\n`).join(''));
  // Joined without encoding, so the picture's size really changes in the middle of the stream.
  const virado = await midia('virado.webm', ['-f', 'concat', '-safe', '0', '-i', lista, '-c', 'copy']);
  const sessao = await abrir();
  await enviarFilme(sessao, readFileSync(virado), 1e6);
  const { arquivo } = await celular.parar(sessao.id, { aguardarMs: 0 });
  const quadros = await lerVideoCinza(arquivo!, { lado: 9, limite: 5 });
  // Frames are 9 by 9, so bytes 36 to 44 are the middle row.
  const claros = (quadro: Uint8Array) =>
    [...quadro.subarray(36, 45)].map((nivel) => (nivel > 128 ? 1 : 0)).join('');
  // Upright film fitted into 320x180 is 180 × 180 / 320, about 101 pixels wide: some 2.8 of the
  // nine columns, hence three bright ones between black bars.
  assert.deepEqual([quadros[3]!, quadros.at(-3)!].map(claros), ['111111111', '000111000']);
});

test('a film that only says which way up it is fills the frame that it is seen in', async () => {
  const sessao = await abrir();
  const filme = await video({ largura: 320, altura: 180, imagem: 'color=white' });
  await enviarFilme(sessao, deLado(readFileSync(filme)), 1e6);
  const { arquivo } = await celular.parar(sessao.id, { aguardarMs: 0 });
  const { largura, altura } = await sondar(arquivo!);
  const [quadro] = await lerVideoCinza(arquivo!, { lado: 9, limite: 1 });
  // The sides are swapped and every point is white, so no bars were added around the turned
  // picture.
  assert.deepEqual([largura, altura, quadro!.every((nivel) => nivel > 128)], [180, 320, true]);
});

test('a full disk is not blamed on the phone', { skip: !existsSync('/dev/full') }, async () => {
  const sessao = await abrir();
  await doCelular(sessao);
  // Every write to this device fails with ENOSPC.
  sessaoDe(sessao.id)!.arquivoBruto = '/dev/full';
  const { status, texto } = await doCelular(sessao, '/chunk?n=0', 'aa');
  assert.deepEqual([status, texto], [500, '{"erro":"não consegui gravar no disco (ENOSPC)"}']);
  assert.match(`${celular.estado(sessao.id)?.aviso}`, /^o disco encheu/);
  assert.match(`${(await celular.parar(sessao.id, { aguardarMs: 0 })).aviso}`, /^o disco encheu/);
});

test('too little fails the take, and what cannot be converted is kept and named', async () => {
  const parar = async (bytes: number) => {
    const sessao = await abrir();
    await enviarFilme(sessao, Buffer.alloc(bytes, 'x'), bytes);
    return celular.parar(sessao.id, { aguardarMs: 0 });
  };
  // Enough bytes to attempt a conversion, but no video: the raw file stays and is the take's file.
  // With 2000 bytes there is no file to name.
  const ilegivel = await parar(3000);
  assert.deepEqual([ilegivel.estado, arquivos()], ['falhou', [ilegivel.arquivo]]);
  assert.match(
    `${ilegivel.aviso}`,
    /não consegui converter para MP4 \(.+\) — o arquivo bruto ficou em .+webm$/,
  );
  const pouco = await parar(2000);
  assert.deepEqual([pouco.estado, pouco.arquivo], ['falhou', null]);
  assert.match(`${pouco.aviso}`, /^o celular não enviou vídeo/);
});

test('a session lives ten minutes, thirty after a page, two hours at most, and as long as slices come', async (t) => {
  const dados = await filme();
  t.mock.timers.enable({ apis: ['Date', 'setInterval'], now: Date.now() });
  const sessoes = await Promise.all([abrir(), abrir(), abrir(), abrir()]);
  // The first session's page is never opened, so it is the one that ends after ten minutes.
  const [, olhando, reabrindo, gravando] = sessoes;
  await Promise.all([olhando, reabrindo, gravando].map((sessao) => doCelular(sessao)));
  const vivas: number[] = [];
  // Counted from the start these are minutes 9, 11, 29, 31, 60, 89, 118 and 147. No step reaches
  // thirty, so a page reopened at each step only ends at the two-hour limit.
  const passos = [9, 2, 18, 2, 29, 29, 29, 29];
  for (const [n, minutos] of passos.entries()) {
    t.mock.timers.tick(minutos * MINUTO);
    vivas.push(sessoes.filter(({ id }) => celular.estado(id)).length);
    // Asking for the state doesn't prolong a session: this one is gone at minute 31.
    if (celular.estado(olhando.id)) await doCelular(olhando, '/estado');
    if (celular.estado(reabrindo.id)) await doCelular(reabrindo);
    const parte = Math.ceil(dados.length / passos.length);
    await doCelular(gravando, `/chunk?n=${n}`, dados.subarray(n * parte, (n + 1) * parte));
  }
  assert.deepEqual(vivas, [4, 3, 3, 2, 2, 2, 2, 1]);
  // Without slices the filming session ends too, and what it had received can still be collected.
  t.mock.timers.tick(31 * MINUTO);
  await esperar('the session to end', () => !celular.aberto(), PRAZO_LONGO);
  const { estado, interrompida, duracao } = await celular.parar(gravando.id);
  assert.deepEqual([estado, interrompida, Math.round(duracao)], ['pronto', true, 1]);
});

test('what arrived before the engine ended becomes the take of a later stop', async () => {
  const sessao = await abrir();
  await enviarFilme(sessao, await filme(), 6000);
  celular.encerrarTudo();
  // The session is gone from memory, so the stop has to work from what was left on disk.
  const take = await celular.parar(sessao.id);
  assert.deepEqual([take.estado, take.interrompida, take.inicioNaLinha], ['pronto', true, 4.5]);
  assert.deepEqual(arquivos(), [take.arquivo]);
});

test('ten wrong addresses shut a client out for a minute, also from its own session', async (t) => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const sessao = await abrir();
  const { token } = sessao;
  const pedir = async (caminho: string) => (await doCelular({ ...sessao, token: caminho })).status;
  // Nine wrong addresses; the `x` below is the tenth and shuts the client out.
  const errados = [
    token.slice(1),
    `${token}A`,
    `${token}/`,
    '../favicon.ico',
    ...Array(5).fill('AAAAAAAAAA'),
  ];
  // The last has a valid token, and doesn't count.
  for (const caminho of [...errados, `${token}/chunk`]) assert.equal(await pedir(caminho), 404, caminho);
  assert.deepEqual([await pedir(token), await pedir('x'), await pedir(token)], [200, 404, 429]);
  t.mock.timers.tick(MINUTO - 1);
  assert.equal(await pedir('x'), 429);
  t.mock.timers.tick(1);
  // The count starts afresh: another wrong address gets a plain 404, and the session answers
  // again.
  assert.deepEqual([await pedir('x'), await pedir(token)], [404, 200]);
});
