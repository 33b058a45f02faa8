/*
 * Runs clip generation against an imitation of the service and checks what each outcome leaves in
 * the record of spending. A test queues replies with `servico.responder`, calls `gerar` through
 * `gerarUm`, and compares the result or failure code with the film on disk, the entries in
 * `arqGastos` and the requests that `servico` has logged. The record is emptied before each test,
 * but the service, its log and the film written to `destino` are shared by them all. Tests that
 * count requests therefore clear the log with `splice(0)`, before or while reading it.
 */
import assert from 'node:assert/strict';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, beforeEach, test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { CHAVE_VEO, entregue, fingirVeo, type ServicoVeo } from '../../../testes/veo.ts';
import { conferirTeto, FalhaVeo, gastoDoDia, gerar, listarModelos, type OpcoesDeGeracao } from './veo.ts';

const LITE = 'veo-3.1-lite-generate-preview';
const FAST = 'veo-3.1-fast-generate-preview';
const VEO = 'veo-3.1-generate-preview';
/**
 * The day in UTC, as the record keeps it. It is taken once at loading, so a run that crosses
 * midnight UTC would compare two different days.
 */
const HOJE = new Date().toISOString().slice(0, 10);

const arqGastos = join(pastaDeTeste(), 'gastos.json');
const destino = join(pastaDeTeste(), 'IA', 'clipe.mp4');
const filme = join(pastaDeTeste(), 'filme');
let servico: ServicoVeo;
before(async () => {
  // 1000 bytes is exactly the smallest film that `gerar` accepts; a later case sends 999 to fall
  // just below.
  writeFileSync(filme, Buffer.alloc(1000, 1));
  servico = await fingirVeo(filme);
  Object.assign(process.env, servico.env);
});
after(() => servico.fechar());
beforeEach(() => writeFileSync(arqGastos, '[]'));

/**
 * An `undefined` price vanishes in `JSON.stringify`, which is how a test writes an entry that has
 * no `usd` at all.
 */
const gravar = (...gastos: [dia: string, usd: number | undefined][]): void =>
  writeFileSync(arqGastos, JSON.stringify(gastos.map(([dia, usd]) => ({ dia, usd }))));

/**
 * An error of another kind becomes its own text, so that a failed comparison shows what really
 * happened.
 */
const codigoDe = (erro: unknown): string => (erro instanceof FalhaVeo ? erro.codigo : String(erro));

test('a price is known before, and the ceiling of the day holds to the cent', () => {
  // The last column is the price or the failure code. 4.8 spent plus 0.2 lands on the ceiling of 5
  // and passes, while 4.9 plus 0.2 makes 5.1 and doesn't. A ceiling of 0 refuses any priced clip,
  // and null refuses none. `constructor` is a name that plain objects inherit, so it must not be
  // mistaken for a model with a price.
  const casos: [
    gasto: number,
    teto: number | null,
    modelo: string,
    segundos: number,
    usd: number | string,
  ][] = [
    [0, 5, LITE, 4, 0.2],
    [0, 5, FAST, 6, 0.72],
    [0, 5, VEO, 8, 3.2],
    [4.8, 5, LITE, 4, 0.2],
    [4.9, 5, LITE, 4, 'teto'],
    [0, 0, LITE, 4, 'teto'],
    [900, null, LITE, 4, 0.2],
    [0, null, 'veo-9-novo', 4, 'preco'],
    [0, null, 'constructor', 4, 'preco'],
  ];
  for (const [gasto, teto, modelo, segundos, esperado] of casos) {
    // The entry without a price must add nothing, and the 50 of another day must not count: either
    // would otherwise upset the rows with a ceiling of 5.
    gravar([HOJE, gasto], [HOJE, undefined], ['2020-01-01', 50]);
    const resolucao = segundos === 4 ? '720p' : '1080p';
    let resultado: unknown;
    try {
      resultado = conferirTeto({ modelo, segundos, resolucao, teto, arqGastos });
    } catch (erro) {
      resultado = codigoDe(erro);
    }
    assert.equal(resultado, esperado, `${modelo} with ${gasto} spent of ${teto}`);
  }
  gravar([HOJE, 4.9]);
  assert.throws(() => conferirTeto({ modelo: LITE, segundos: 4, resolucao: '720p', teto: 5, arqGastos }), {
    message:
      'passaria do teto de US$ 5,00 por dia (hoje já foram US$ 4,90; este vídeo custa US$ 0,20) — aumente o teto em Configurações ▸ Modelos de IA ou espere amanhã',
  });
});

const lerGastos = () => JSON.parse(readFileSync(arqGastos, 'utf8')) as Record<string, unknown>[];

/**
 * The defaults are deliberately outside the choices: 5 seconds becomes 4, `4:5` becomes `9:16`,
 * `4k` becomes `720p`, and the prompt loses its outer blanks. `mais` comes last and so overrides
 * them.
 */
function gerarUm(mais: Partial<OpcoesDeGeracao> = {}) {
  const clipe = { modelo: LITE, prompt: ' uma xícara ', segundos: 5, proporcao: '4:5', resolucao: '4k' };
  return gerar({ chave: CHAVE_VEO, ...clipe, teto: 5, arqGastos, destino, ...mais });
}

test('a clip is entered when it is accepted, asked after, and fetched without the key', async () => {
  const fases: unknown[] = [];
  // This reply lacks `done`, so the clip is asked after a second time. It also carries another
  // name, yet the record must keep `um`, the one given on acceptance.
  servico.responder('operacao', [200, { name: 'models/veo/operations/dois' }]);
  const feito = await gerarUm({ aoAndar: (...fase) => fases.push(fase) });
  assert.deepEqual(feito, { arquivo: destino, modelo: LITE, segundos: 4, resolucao: '720p', usd: 0.2 });
  assert.deepEqual(readFileSync(destino), readFileSync(filme));
  assert.deepEqual(servico.pedidos.splice(0), [
    'pedido com chave',
    'operacao com chave',
    'operacao com chave',
    'filme',
  ]);
  assert.deepEqual(servico.corpos, [
    {
      instances: [{ prompt: 'uma xícara' }],
      parameters: { aspectRatio: '9:16', durationSeconds: 4, resolution: '720p', sampleCount: 1 },
    },
  ]);
  // The percentage while waiting is 5 plus a point for each 1200 ms, rounded, so it stays at 5 as
  // long as the wait is under 600 ms.
  assert.deepEqual(fases, [
    ['pedindo', 2],
    ['gerando', 5],
    ['gerando', 5],
    ['baixando', 92],
    ['pronto', 100],
  ]);
  // The time differs from run to run, so it is taken out and checked by its form alone; the rest
  // must match exactly.
  const [{ quando, ...gasto } = {}] = lerGastos();
  assert.match(String(quando), /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/);
  const operacao = 'models/veo/operations/um';
  assert.deepEqual(gasto, { dia: HOJE, modelo: LITE, segundos: 4, resolucao: '720p', usd: 0.2, operacao });
});

test('of two requests at once, the ceiling lets through only the one that it has room for', async () => {
  gravar([HOJE, 4.75]);
  // Failures are turned into their codes, so `Promise.all` waits for both. The first to reserve
  // brings the day to 4.95; the other would reach 5.15 and is stopped before it asks the service.
  // Sorting makes it irrelevant which one won.
  const fins = await Promise.all([gerarUm(), gerarUm()].map((um) => um.then(() => 'feito', codigoDe)));
  assert.deepEqual(fins.sort(), ['feito', 'teto']);
  assert.equal(servico.pedidos.splice(0).filter((pedido) => pedido === 'pedido com chave').length, 1);
  assert.equal(gastoDoDia(arqGastos), 4.95);
});

test('what may have been billed stays on record, and what the service refused does not', async () => {
  // Each row holds the expected code, what to set up, the US$ left on record, and changed options.
  // It is 0 where the failure comes before the reservation or the service began nothing, and 0.2
  // once the clip was or may have been accepted.
  const casos: [string, () => unknown, number, Partial<OpcoesDeGeracao>?][] = [
    ['sem_chave', () => {}, 0, { chave: null }],
    ['chave', () => {}, 0, { chave: 'outra' }],
    ['chave', () => {}, 0, { chave: 'com\nquebra' }],
    ['prompt', () => {}, 0, { prompt: ' ab ' }],
    // A place that can't be written to.
    ['arquivo', () => {}, 0, { destino: join(filme, 'clipe.mp4') }],
    ['permissao', () => servico.responder('pedido', [403, 'x']), 0],
    ['cota', () => servico.responder('pedido', [429, 'x']), 0],
    ['recusado', () => servico.responder('pedido', [400, 'Blocked by POLICY']), 0],
    ['rede', () => servico.responder('pedido', [200, {}]), 0],
    // It may have been accepted before the connection broke.
    ['rede', () => servico.responder('pedido', 'corta'), 0.2],
    ['cancelado', () => {}, 0.2, { cancelado: () => true }],
    [
      'recusado',
      () => servico.responder('operacao', [200, { done: true, error: { message: 'safety' } }]),
      0.2,
    ],
    [
      'recusado',
      () => servico.responder('operacao', [200, entregue({ raiMediaFilteredReasons: ['x'] })]),
      0.2,
    ],
    ['arquivo', () => servico.responder('filme', [200, Buffer.alloc(999)]), 0.2],
  ];
  for (const [codigo, preparar, gasto, opcoes] of casos) {
    // `beforeEach` runs once for the whole table, so each row clears the record itself. The film
    // goes too, since one from an earlier test would look like a delivery.
    writeFileSync(arqGastos, '[]');
    rmSync(destino, { force: true });
    preparar();
    const fim = await gerarUm(opcoes).then(() => 'feito', codigoDe);
    assert.deepEqual(
      [fim, gastoDoDia(arqGastos), existsSync(destino)],
      [codigo, gasto, false],
      `${preparar}`,
    );
  }
});

test('a clip that is paid for outlasts a bad moment of the network', async () => {
  servico.responder('operacao', 'corta', [503, 'x'], [429, 'x']);
  // A cut connection counts as one failure and the others as 8, with the limit at 60: 20 cuts, the
  // 500 and the page in place of a film make 36. If cuts counted 8 as well, they alone would reach
  // 160 and lose the clip.
  servico.responder('filme', ...Array<'corta'>(20).fill('corta'), [500, 'x'], [200, Buffer.from('<html>')]);
  await gerarUm();
  assert.deepEqual(readFileSync(destino), readFileSync(filme));
});

test('a record that can not be read stops the spending, and the oldest of 2000 entries makes way', async () => {
  // The prices run from 0 to 1999, so the first one tells which entry was dropped: the new clip
  // makes 2001, the entry of 0 goes, and 1 becomes the oldest.
  gravar(...Array.from({ length: 2000 }, (_, i): [string, number] => ['2020-01-01', i]));
  await gerarUm();
  assert.deepEqual([lerGastos().length, lerGastos()[0]?.usd, gastoDoDia(arqGastos)], [2000, 1, 0.2]);

  servico.pedidos.splice(0);
  // Two of these texts don't parse, one is no list, and one is a list of something other than
  // records. Even with no ceiling they must stop the request, and the file must stay as it was.
  for (const texto of ['', '{}', '[1]', '[{"usd":']) {
    writeFileSync(arqGastos, texto);
    await assert.rejects(gerarUm({ teto: null }), { codigo: 'gastos' });
    assert.equal(readFileSync(arqGastos, 'utf8'), texto);
  }
  assert.deepEqual(servico.pedidos, []);
  // A file that doesn't exist is different from one that can't be read: it means that nothing was
  // spent.
  rmSync(arqGastos);
  assert.equal(gastoDoDia(arqGastos), 0);
});

test('the models of all pages are listed by price, those without one last', async () => {
  const modelos = await listarModelos(CHAVE_VEO);
  assert.deepEqual(
    modelos.map(({ nome, porSegundo }) => [nome, porSegundo]),
    [
      ['Veo 3.1 Lite', 0.05],
      ['Veo 3.1', 0.4],
      ['veo-9-novo', null],
    ],
  );
  servico.pedidos.splice(0);
  // Each of these pages is empty and promises another. The listing has to give up after ten
  // requests instead of following the tokens for ever.
  servico.responder('lista', ...Array<[number, object]>(10).fill([200, { nextPageToken: 'x' }]));
  assert.deepEqual(await listarModelos(CHAVE_VEO), []);
  assert.equal(servico.pedidos.length, 10);
});
