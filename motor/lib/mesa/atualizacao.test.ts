/*
 * Checks the update feed and the installer download against a real HTTP server on this machine.
 * Each test puts the answer it wants into `servido` under a path, then calls `verificar` or
 * `baixar` with a URL that leads there. The server, its list of requests and the download folder
 * are shared, so the order of the tests matters: the one that expects an empty folder has to run
 * before the one that leaves good installers in it. Network recording is switched on only in the
 * last test.
 */
import assert from 'node:assert/strict';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { after, test } from 'node:test';
import { INSTALADOR, publicar, type Servido } from '../../../testes/publicacao.ts';
import { recursos } from '../sistema/plataforma.ts';
import { estado, instalar as vigiarRede } from '../sistema/rede.ts';
import {
  baixar,
  comparar,
  notasEm,
  type OpcoesDeVerificacao,
  pastaAtualizacoes,
  verificar,
} from './atualizacao.ts';

const site = await publicar();
after(() => site.fechar());
const { origem, chavePublica, arquivo, servido, feed, assinar } = site;
/**
 * The server speaks plain HTTP, which `ehSeguro` refuses unless this is set.
 */
const LOCAL = { permitirLocal: true };

/**
 * `opcoes` is spread last, so a case can replace the URL, the key or even `permitirLocal`; an
 * explicit undefined replaces too. Unless a case says otherwise, version 1.0.0 is the installed
 * one.
 */
function consultar(resposta: Servido, opcoes: OpcoesDeVerificacao = {}) {
  servido['/feed'] = resposta;
  return verificar({ url: `${origem}/feed`, chavePublica, versaoAtual: '1.0.0', ...LOCAL, ...opcoes });
}

test('versions compare number by number, and a suffix never counts', () => {
  // As text "1.10.0" would sort before "1.9.9"; by numbers 10 − 9 decides for the first. A missing
  // part counts as 0, and so does a missing version, which makes undefined older than 0.0.1.
  const casos = [
    ['1.10.0', '1.9.9', 1],
    ['1.17', '1.17.0', 0],
    ['1.17.0-beta.2', '1.17.0', 0],
    [undefined, '0.0.1', -1],
  ] as const;
  for (const [a, b, esperado] of casos) assert.equal(comparar(a, b), esperado, `${a} and ${b}`);
});

test('notes fall back to English and then to Portuguese, and are at most twelve lines', () => {
  // Trimming takes the "\r" of a Windows line end along with the blanks, and lines left empty are
  // dropped before the limit of twelve is applied.
  assert.deepEqual(notasEm({ notas: { pt: ['a'], en: ' b \r\n\nc' } }, 'fr'), ['b', 'c']);
  assert.deepEqual(notasEm({ notas: { pt: ['a', '', 2] } }, 'fr'), ['a', '2']);
  assert.equal(notasEm({ notas: { fr: 'x\n'.repeat(20), en: 'y' } }, 'fr').length, 12);
});

test('a signed feed offers its version only when that is newer', async () => {
  // The feed spells the hash in capitals, yet the result must equal `arquivo`: `novidadeDe` lowers
  // it, because the download compares it with a lower-case digest.
  const plataformas = { 'darwin-arm64': { ...arquivo, sha256: arquivo.sha256.toUpperCase() } };
  const campos = { rotulo: 'verão', paginaDownload: `${origem}/baixar`, plataformas };
  assert.deepEqual(await consultar(feed(campos), { plataforma: 'darwin-arm64' }), {
    atual: '1.0.0',
    nova: {
      versao: '2.0.0',
      data: null,
      rotulo: 'verão',
      notas: {},
      arquivo,
      paginaDownload: `${origem}/baixar`,
    },
  });
  assert.match(site.pedidos.at(-1)!.headers['user-agent']!, /^Quobrin\/\d+\.\d+\.\d+$/);
  // A platform that the feed doesn't list still learns of the new version, only without an
  // installer.
  assert.equal((await consultar(feed(campos), { plataforma: 'win32-x64' })).nova?.arquivo, null);
  assert.deepEqual(await consultar(feed({ versao: '1.0.0-rc.1' })), { atual: '1.0.0', nova: null });
});

test('a feed that fails any check offers nothing, and the result says why', async () => {
  // A function as the answer gets the response itself, and so can stay silent, stop half way or
  // redirect. The added blank leaves the JSON's meaning alone but changes the signed bytes, which
  // is enough to break the signature. `assinar('{')` is the reverse: well signed, but not JSON.
  // The version with slashes must fail because a version can become part of a file name.
  const casos: [erro: string, Servido, OpcoesDeVerificacao?][] = [
    ['endereço do feed inválido', feed(), { url: 'feed' }],
    ['o feed precisa ser https', feed(), { permitirLocal: false }],
    ['o feed precisa ser https', feed(), { url: 'http://127.0.0.2/feed' }],
    ['o servidor de atualização respondeu 302', (r) => r.writeHead(302, { location: '/feed' }).end()],
    ['o servidor de atualização não respondeu a tempo', () => {}, { ocioso: 50 }],
    ['o servidor de atualização não respondeu a tempo', (r) => r.write('{'), { ocioso: 50 }],
    ['feed grande demais', (r) => r.write(' '.repeat(262_145))],
    ['feed ilegível', '<html>'],
    ['feed sem assinatura', '{"payload":"{}"}'],
    ['assinatura do feed inválida', feed().replace('"payload":"{', '"payload":"{ ')],
    ['assinatura do feed inválida', feed(), { chavePublica: 'no key' }],
    ['feed ilegível', assinar('{')],
    ['feed com formato desconhecido', feed({ produto: 'outro' })],
    ['feed com formato desconhecido', feed({ versao: '2.0.0/../x' })],
  ];
  for (const [erro, resposta, opcoes] of casos)
    assert.deepEqual(await consultar(resposta, opcoes), { atual: '1.0.0', nova: null, erro });
});

const TEM_CHAVE = existsSync(recursos('atualizacao', 'publica.pem'));

// Skipped where the key file exists, since the expected message is the one for a build that lacks
// it.
test('in a build without the key a check connects to nothing', { skip: TEM_CHAVE }, async () => {
  const antes = site.pedidos.length;
  assert.match((await consultar(feed(), { chavePublica: undefined })).erro ?? '', /não tem a chave pública/);
  assert.equal(site.pedidos.length, antes);
});

test('an installer that fails any check leaves no file', async () => {
  // The last answer has the expected 15 bytes, so the size check lets it pass and only the hash
  // can refuse it.
  const casos: [RegExp, Servido, object?][] = [
    [/não tem instalador/, INSTALADOR, { sha256: 'abc' }],
    [/precisa vir por https/, INSTALADOR, { url: 'http://127.0.0.2/x' }],
    [/respondeu 302 ao baixar/, (r) => r.writeHead(302, { location: '/Quobrin.dmg' }).end()],
    [/a conexão caiu/, (r) => r.write('o', () => r.destroy())],
    [/veio com 5 bytes e o esperado era 15/, 'curto'],
    [/SHA-256/, 'o programa n0vo'],
  ];
  for (const [erro, resposta, campos] of casos) {
    servido['/x'] = resposta;
    const nova = { versao: '2.0.0', arquivo: { ...arquivo, url: `${origem}/x`, ...campos } };
    await assert.rejects(baixar(nova, undefined, LOCAL), erro);
    // Covers the final name and the ".parcial" one alike.
    assert.deepEqual(readdirSync(pastaAtualizacoes()), []);
  }
});

test('a good installer gets a safe name, and progress is told only against a known total', async () => {
  // The query is no part of the name, and each "%" turns into "_", so the escaped slash can't lead
  // out of the folder. A path that ends in "/" has no name to give, and the version supplies one.
  // The full 15 of 15 bytes are told as 99, not 100; without a total the percentage stays 0 and
  // nothing is told.
  const casos = [
    { caminho: '/a/..%2FQuo%20brin.dmg?v=2', tamanho: 15, nome: '.._2FQuo_20brin.dmg', avisos: [99] },
    { caminho: '/', tamanho: 0, nome: 'Quobrin-2.0.0.bin', avisos: [] },
  ];
  for (const { caminho, tamanho, nome, avisos } of casos) {
    servido[caminho] = INSTALADOR;
    const vistos: number[] = [];
    const nova = { versao: '2.0.0', arquivo: { ...arquivo, url: origem + caminho, tamanho } };
    const baixado = await baixar(nova, (porcento) => vistos.push(porcento), LOCAL);
    assert.deepEqual([basename(baixado), readFileSync(baixado, 'utf8'), vistos], [nome, INSTALADOR, avisos]);
  }
});

test('the check and the download stand in the receipt under their labels', async () => {
  vigiarRede();
  // This spelling of the loopback address counts as another machine.
  const url = 'https://[::ffff:127.0.0.1]:1/';
  // Neither call is meant to get through: `verificar` puts the failure in its result, while
  // `baixar` rejects. The attempt alone has to leave its line in the receipt.
  await verificar({ url, chavePublica });
  await assert.rejects(baixar({ versao: '2.0.0', arquivo: { ...arquivo, url } }));
  assert.deepEqual(
    estado().externas.map(({ rotulo }) => rotulo),
    [
      'verificar atualização — consulta automática (sem enviar nenhum dado seu)',
      'baixar atualização 2.0.0 — pedido por você ("Instalar agora")',
    ],
  );
});
