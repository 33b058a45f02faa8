/*
 * Exercises the settings through their public functions against real files, and compares three
 * views: what lerConfig gives, what lies on the disk, and what the page would see. Each test
 * starts in a new home folder, so no file or seal of one reaches the next. Several tests write the
 * file directly, to stand for old, damaged or hand-edited settings that mudarConfig would not have
 * produced. Within a test the order of steps matters, since each change is laid over what the last
 * one stored.
 */
import assert from 'node:assert/strict';
import { once } from 'node:events';
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join, parse } from 'node:path';
import { beforeEach, test } from 'node:test';
import { Worker } from 'node:worker_threads';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { abrirChave, cartelaFinalPadrao, lerConfig, mascarar, mudarConfig } from './config.ts';
import { arquivoConfig } from './pastas.ts';
import { pastaDados } from './plataforma.ts';

const PADRAO = {
  idioma: 'pt',
  pastaSaida: '',
  formatoPadrao: '9:16',
  resolucaoPadrao: '1080p',
  recEntrada: '',
  recTaxa: 48000,
  recBits: 24,
  recCanais: 1,
  recRuido: 'instrumento',
  verificarAtualizacao: true,
};

let casas = 0;

// Node's homedir() follows HOME on Unix and USERPROFILE on Windows, so both are set. The data
// folder is made here because some tests write into it before any call to mudarConfig.
beforeEach(() => {
  const casa = join(pastaDeTeste(), `casa${casas++}`);
  process.env.HOME = casa;
  process.env.USERPROFILE = casa;
  mkdirSync(pastaDados(), { recursive: true });
});

const gravada = () => JSON.parse(readFileSync(arquivoConfig(), 'utf8'));
/**
 * The trip through JSON drops the keys that mascarar sets to undefined for absent secrets; the
 * strict comparison would otherwise count them.
 */
const visivel = () => JSON.parse(JSON.stringify(mascarar(lerConfig())));
const copias = () => readdirSync(pastaDados()).filter((nome) => nome.includes('corrompido'));

test('settings are defaults with what was stored over them, unknown ones included', async () => {
  assert.deepEqual(lerConfig(), PADRAO);
  await mudarConfig({ idioma: 'en' });
  // JSON.parse makes "__proto__" an ordinary key, where a plain literal would set the prototype.
  // The brackets in the expected record do the same.
  await mudarConfig(JSON.parse('{"doFuturo": [1], "__proto__": {"recTaxa": 1}}'));
  const esperada = { ...PADRAO, idioma: 'en', doFuturo: [1], ['__proto__']: { recTaxa: 1 } };
  assert.deepEqual(gravada(), esperada);
  assert.deepEqual(lerConfig(), esperada);
  assert.equal(lerConfig().recTaxa, 48000);
  assert.equal(statSync(arquivoConfig()).mode & 0o777, 0o600);
});

test('changes that come at the same moment all stay, and the last one wins', async () => {
  // All twenty are begun before any is awaited. A change built on settings read too early would
  // lose the keys of the others.
  const pedidos = Array.from({ length: 20 }, (_, i) => mudarConfig({ [`k${i}`]: i, idioma: `i${i}` }));
  await Promise.all(pedidos);
  const { idioma, ...resto } = gravada();
  assert.equal(idioma, 'i19');
  for (let i = 0; i < 20; i++) assert.equal(resto[`k${i}`], i);
});

test('a secret is sealed in the file, opens for its own service only, and the page learns that it exists', async () => {
  // A key in clear text, as a hand may write it, opens as it is. The next change, though it
  // concerns another key, seals this one too, and the empty one disappears.
  writeFileSync(arquivoConfig(), '{"chaveGemini": "clara-1", "chavePexels": ""}');
  assert.equal(abrirChave('chaveGemini'), 'clara-1');
  await mudarConfig({ chaveAnthropic: 'nova-2' });

  const { chaveGemini, chaveAnthropic } = gravada();
  // For "clara-1" the sealed part is 12 + 16 + 7 = 35 bytes, which base64 writes as 48 characters.
  for (const selada of [chaveGemini, chaveAnthropic]) assert.match(selada, /^selada:1:[\w+/=]{40,}$/);
  assert.equal(lerConfig().chaveGemini, chaveGemini);
  assert.equal(abrirChave('chaveGemini'), 'clara-1');
  assert.equal(abrirChave('chaveAnthropic'), 'nova-2');
  assert.equal(abrirChave('chavePexels'), null);
  assert.deepEqual(visivel(), { ...PADRAO, chaveAnthropic: true, chaveGemini: true });

  // Sealed text is stored unchanged, but the name it was sealed under is part of the proof, so it
  // does not open as another service's key.
  await mudarConfig({ chavePexels: chaveGemini });
  assert.equal(abrirChave('chavePexels'), null);

  // What the page was shown, sent back.
  await mudarConfig({ chaveGemini: true, chaveAnthropic: '', chavePexels: null });
  // True, an empty text and null all turn into undefined, which JSON leaves out: sending them
  // removes the stored secrets.
  assert.deepEqual(gravada(), PADRAO);
});

test('a secret whose seal is lost counts as absent and waits in the file for a new one', async () => {
  await mudarConfig({ chaveGemini: 'um', chavePexels: 'dois' });
  const { chaveGemini } = gravada();
  const selo = join(pastaDados(), 'selo.chave');
  assert.equal(statSync(selo).mode & 0o777, 0o600);
  // A missing seal and one of 7 bytes instead of 32 must end alike: opening gives null, and the
  // next sealing makes a new key.
  for (const estragar of [() => rmSync(selo), () => writeFileSync(selo, 'cortada')]) {
    estragar();
    assert.deepEqual(visivel(), PADRAO);
    await mudarConfig({ chavePexels: 'três' });
    // Text that bears the mark is never sealed again, so the unreadable secret stays letter for
    // letter.
    assert.equal(gravada().chaveGemini, chaveGemini);
    assert.equal(abrirChave('chaveGemini'), null);
    assert.equal(abrirChave('chavePexels'), 'três');
  }
});

test('whoever seals for the first time at the same moment gets the same key', async () => {
  // Each worker adds itself to a shared counter and spins until all six have done so; only then do
  // they seal, so that their attempts to make the key collide.
  const quantos = 6;
  const programa = `const { parentPort, workerData } = require('node:worker_threads');
    import(workerData.modulo).then(({ selar }) => {
      Atomics.add(workerData.prontos, 0, 1);
      while (Atomics.load(workerData.prontos, 0) < ${quantos});
      parentPort.postMessage(selar('chaveGemini', 'segredo'));
    });`;
  const workerData = {
    modulo: new URL('./config/selo.js', import.meta.url).href,
    prontos: new Int32Array(new SharedArrayBuffer(4)),
  };
  const seladas = await esperar(
    'every worker to seal its key',
    Promise.all(
      Array.from({ length: quantos }, () =>
        once(new Worker(programa, { eval: true, workerData }), 'message'),
      ),
    ),
  );
  // Had a worker sealed with a key of its own, its text would not open with the one key file that
  // remains.
  for (const [chaveGemini] of seladas) {
    writeFileSync(arquivoConfig(), JSON.stringify({ chaveGemini }));
    assert.equal(abrirChave('chaveGemini'), 'segredo');
  }
  // No provisional key file may be left behind by those that came second.
  assert.deepEqual(readdirSync(pastaDados()).sort(), ['config.json', 'selo.chave']);
});

test('a damaged file reads as defaults and is copied aside once before a write replaces it', async () => {
  // One is cut-off JSON, the other valid JSON that is no record of settings.
  for (const [i, conteudo] of ['{"idioma": "en"', '["en"]'].entries()) {
    writeFileSync(arquivoConfig(), conteudo);
    for (let vez = 0; vez < 3; vez++) assert.deepEqual(lerConfig(), PADRAO);
    assert.equal(copias().length, i + 1);
    const copia = join(pastaDados(), copias().at(-1)!);
    assert.match(copia, /config\.json\.corrompido-\d+$/);
    assert.equal(readFileSync(copia, 'utf8'), conteudo);
    assert.equal(statSync(copia).mode & 0o777, 0o600);
  }
  await mudarConfig({ recBits: 16 });
  assert.deepEqual(gravada(), { ...PADRAO, recBits: 16 });
  // The reads had already copied this content, so the write adds no third copy.
  assert.equal(copias().length, 2);
});

test('a file that cannot be opened reads as defaults, and a write leaves it alone', async () => {
  // A link to itself can't be opened by anybody, not even by the administrator.
  symlinkSync(arquivoConfig(), arquivoConfig());
  assert.deepEqual(lerConfig(), PADRAO);
  await assert.rejects(mudarConfig({ idioma: 'en' }), { code: 'ELOOP' });
  // An unreadable file is not a damaged one: no copy is made, and the link stays.
  assert.deepEqual(readdirSync(pastaDados()), ['config.json']);
  rmSync(arquivoConfig());
  await mudarConfig({ idioma: 'en' });
  assert.equal(lerConfig().idioma, 'en');
});

test('values that cannot be used are dropped or reset', async () => {
  const pasta = join(homedir(), 'filmes');
  const paraCasa = join(homedir(), 'atalho');
  mkdirSync(pasta);
  symlinkSync(homedir(), paraCasa);
  // In turn: a whole disk, the home, a link that resolves to the home, a missing folder, a
  // relative path, a path with a null character, and no text at all.
  const recusadas = [parse(pasta).root, homedir(), paraCasa, join(pasta, 'x'), 'filmes', `${pasta}\0`, 7];
  writeFileSync(join(pasta, 'arquivo'), '');
  const casos: [string, unknown, unknown][] = [
    ['pastasMidia', [...recusadas, join(pasta, 'arquivo'), `${pasta}/`, tmpdir()], [`${pasta}/`, tmpdir()]],
    ['pastasMidia', pasta, []],
    ['cartelaFinal', true, true],
    ['cartelaFinal', 'sim', undefined],
    ['cartelaFinal', false, false],
    ['veo', { teto: 2.5, modelo: 'veo-3.1_rapido' }, { teto: 2.5, modelo: 'veo-3.1_rapido' }],
    ['veo', null, { teto: 2.5, modelo: 'veo-3.1_rapido' }],
    ['veo', { teto: -1 }, { teto: 5, modelo: 'veo-3.1_rapido' }],
    ['veo', { teto: 0, modelo: 'sora-2' }, { teto: 0 }],
    ['veo', { teto: null }, { teto: 5 }],
  ];
  // The cases build on each other. Null for veo keeps the stored 2.5; then -1 resets only teto to
  // 5 and keeps modelo; "sora-2" drops modelo, while 0 is a valid teto.
  for (const [nome, valor, esperado] of casos) {
    await mudarConfig({ [nome]: valor });
    assert.deepEqual(gravada()[nome], esperado, `${nome} ${JSON.stringify(valor)}`);
  }
});

test('exports end with the card only when the person chose so', () => {
  assert.equal(cartelaFinalPadrao(), false);
  // Written straight to the file, "sim" escapes the check in mudar, so the reader itself must
  // accept nothing but true.
  for (const [conteudo, esperada] of [
    ['{"cartelaFinal": true}', true],
    ['{"cartelaFinal": "sim"}', false],
    // As some editors of Windows save it.
    ['\uFEFF{"cartelaFinal": true}', true],
    ['{', false],
  ] as const) {
    writeFileSync(arquivoConfig(), conteudo);
    assert.equal(cartelaFinalPadrao(), esperada);
  }
});
