/*
 * Follows proxies, the prepared copies of media that the page plays, from the first request to the
 * engine's end. One engine serves all the tests, and they depend on their order: the first leaves
 * the clip with a changed date, the second leaves a broken film that the third names again, and
 * the last stops the engine. Since proxies are made in a queue, the tests ask for the state until
 * it settles and check the result after that.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import type {
  RespostaProxyAquecer,
  RespostaProxyEmObras,
  RespostaProxyEstado,
  ResumoDeProxies,
} from '../../comum/api.ts';
import { esperar, PRAZO_LONGO } from '../../testes/esperar.ts';
import { midia, video } from '../../testes/midia.ts';
import { type Motor, subirMotor } from '../../testes/motor.ts';
import { pastaCacheProxies } from '../lib/sistema/preparados.ts';

const MIDIA = join(homedir(), 'Downloads');
const CLIPE = join(MIDIA, 'clipe.mp4');
/**
 * Not created by any test, so it stands for a missing file.
 */
const FALTA = join(MIDIA, 'falta.mp4');

let motor: Motor;

before(async () => {
  mkdirSync(MIDIA, { recursive: true });
  // A copy, because the first test changes the date of this file.
  copyFileSync(await video(), CLIPE);
  motor = await subirMotor();
});
after(() => motor.parar());

const alvo = (rota: string, arquivo: string): string => `/api/${rota}?f=${encodeURIComponent(arquivo)}`;

async function json<T>(caminho: string, corpo?: unknown): Promise<T> {
  return JSON.parse(await (await motor.pedir(caminho, corpo)).text());
}

/** What is said of the file once the queue is done with it. */
function ateParar(arquivo: string): Promise<RespostaProxyEstado> {
  return esperar(
    `the queue to be done with ${arquivo}`,
    async () => {
      const estado = await json<RespostaProxyEstado>(alvo('proxy-estado', arquivo));
      // Gives the state itself once the file is neither being made nor waiting; false means ask
      // again. It settles on failure as well as on success, so callers must look at which it was.
      return !estado.gerando && !estado.naFila && estado;
    },
    PRAZO_LONGO,
  );
}

const pedirParte = (range: string, method = 'GET') =>
  fetch(`http://127.0.0.1:${motor.porta}${alvo('proxy', CLIPE)}`, { method, headers: { range } });

test('a proxy is made when it is first asked for, and then played piece by piece', async () => {
  // The version cannot be known beforehand, so it is read first and then expected in every later
  // state.
  const { versao } = await json<RespostaProxyEstado>(alvo('proxy-estado', CLIPE));
  const fora = { versao, gerando: false, naFila: false, posicao: 0 };
  const ocioso = { pronto: false, ...fora, progresso: 0, estado: 'ocioso', erro: null };
  assert.deepEqual(await json(alvo('proxy-estado', CLIPE)), ocioso);
  assert.equal((await pedirParte('', 'HEAD')).status, 202);
  const pedido = await motor.pedir(alvo('proxy', CLIPE));
  // How far the work has come depends on the machine, so it is taken out of the exact comparison
  // and only has to be below 1.
  const { progresso, ...resto }: RespostaProxyEmObras = JSON.parse(await pedido.text());
  assert.deepEqual([pedido.status, resto], [202, { gerando: true, posicao: 0 }]);
  assert.ok(progresso < 1);
  const pronto = { pronto: true, ...fora, progresso: 1, estado: 'pronto', erro: null };
  assert.deepEqual(await ateParar(CLIPE), pronto);
  // The file is there a moment before the queue counts it.
  await esperar(
    'the queue to count the proxy',
    async () => (await json<ResumoDeProxies>('/api/proxies')).concluidos === 1,
  );

  const inteiro = await motor.pedir(alvo('proxy', CLIPE));
  const bytes = Buffer.from(await inteiro.arrayBuffer());
  assert.deepEqual([inteiro.status, inteiro.headers.get('content-type')], [200, 'video/mp4']);
  // The index comes before the pictures.
  assert.ok(bytes.indexOf('moov') < bytes.indexOf('mdat'));
  // An open range runs to the last byte, which is the length less one. A range that begins at the
  // length itself lies past the end and gets 416 with the total.
  const parte = await pedirParte('bytes=1000-');
  const intervalo = `bytes 1000-${bytes.length - 1}/${bytes.length}`;
  assert.deepEqual([parte.status, parte.headers.get('content-range')], [206, intervalo]);
  assert.ok(Buffer.from(await parte.arrayBuffer()).equals(bytes.subarray(1000)));
  const demais = await pedirParte(`bytes=${bytes.length}-`);
  assert.deepEqual([demais.status, demais.headers.get('content-range')], [416, `bytes */${bytes.length}`]);

  // The version follows the date of the source. A changed date makes the finished proxy count for
  // nothing, and the state is back to idle until someone asks again.
  utimesSync(CLIPE, 1000, 1000);
  const regravado = await json<RespostaProxyEstado>(alvo('proxy-estado', CLIPE));
  assert.notEqual(regravado.versao, versao);
  assert.deepEqual({ ...regravado, versao }, ocioso);
});

test('what is no media, or not there, is told', async () => {
  const quebrado = join(MIDIA, 'quebrado.mp4');
  writeFileSync(quebrado, 'nada');
  // The request is accepted at first; that the content is no film comes out while the proxy is
  // made, and shows in the state.
  assert.equal((await motor.pedir(alvo('proxy', quebrado))).status, 202);
  const { pronto, estado, erro } = await ateParar(quebrado);
  const motivo = 'o ffmpeg não conseguiu gerar a prévia de quebrado.mp4';
  assert.deepEqual([pronto, estado, erro], [false, 'falhou', motivo]);
  // The person gets one sentence, while what ffmpeg said goes to the engine's log.
  assert.match(motor.texto(), /^proxy falhou \(quebrado\.mp4\): .*Invalid data found/ms);

  const falta = await motor.pedir(alvo('proxy', FALTA));
  assert.deepEqual([falta.status, await falta.text()], [404, 'x']);
  assert.deepEqual(await json(alvo('proxy-estado', FALTA)), { erro: 'sem arquivo' });
});

test('proxies are made in advance in the order of the edit, and what may not be is only counted', async () => {
  const som = join(MIDIA, 'som.wav');
  copyFileSync(await midia('som.wav', ['-f', 'lavfi', '-i', 'sine=d=1']), som);
  const pedir = (arquivos: unknown) => json<RespostaProxyAquecer>('/api/proxy-aquecer', { arquivos });
  // The clip is entry 200 and the broken film entry 201, which is past the limit and not even
  // counted. Of the first 200, two are usable and 3 + 195 = 198 are rejected. The clip needs a new
  // proxy because the first test changed its date.
  const muitos = [som, 5, '/etc/x.mp4', FALTA, ...Array(195).fill(''), CLIPE, join(MIDIA, 'quebrado.mp4')];
  const { ativos, naFila, ...resto } = await pedir(muitos);
  // Which of the two is already being made depends on timing, so both lists are joined. The
  // priority is the place in the request, with rejected entries counted.
  assert.deepEqual(
    [...ativos, ...naFila].map(({ nome, prioridade }) => [nome, prioridade]),
    [
      ['som.wav', 1],
      ['clipe.mp4', 200],
    ],
  );
  const { pedidos, prontos, prontosLista, rejeitados } = resto;
  assert.deepEqual([pedidos, prontos, prontosLista, rejeitados], [2, 0, [], 198]);
  await ateParar(som);
  // A proxy that is ready is reported as such and not queued again.
  assert.deepEqual((await pedir([som])).prontosLista, [som]);
  assert.equal((await motor.pedir(alvo('proxy', som))).headers.get('content-type'), 'audio/mp4');
  const recusa = { erro: 'passe arquivos: [caminhos] — o primeiro é o mais urgente' };
  assert.deepEqual(await pedir('x'), recusa);
});

test('an engine that ends takes its half-made proxies along', async () => {
  // Repeats the clip thousands of times without encoding it: quick to build, yet long enough that
  // its proxy is still unfinished when the engine stops.
  const longo = await midia('longo.mp4', ['-stream_loop', '3600', '-i', await video(), '-c', 'copy']);
  copyFileSync(longo, join(MIDIA, 'longo.mp4'));
  // The test before left this clip in the queue. Its proxy would otherwise appear in the folder
  // after the listing was taken.
  await ateParar(CLIPE);
  const pasta = await pastaCacheProxies();
  const antes = readdirSync(pasta);
  await motor.pedir(alvo('proxy', join(MIDIA, 'longo.mp4')));
  // A change in the number of files shows that the making has begun; stopping earlier would prove
  // nothing.
  await esperar('the partial proxy', () => readdirSync(pasta).length !== antes.length);
  // The shared engine ends here, so this test has to stay last.
  await motor.parar();
  assert.deepEqual(readdirSync(pasta), antes);
});
