/*
 * Checks spoken narration against simulated macOS and Windows voices, from reading the voice lists
 * to the finished, levelled file. The first tests call the parsing and pacing functions directly;
 * the later ones go through `listar` and `sintetizar`. Those stage how the next runs behave, make
 * the request, then compare the recorded calls and what is left in the folder. The staging is
 * shared by the whole module, so a test that counts calls must stage first.
 */
import assert from 'node:assert/strict';
import { appendFileSync, mkdtempSync, readdirSync, renameSync } from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { fingirVozesDoSistema } from '../../../testes/vozes.ts';
import { hashDoConteudo } from '../fala/transcricao/hash.ts';
import { textoNarrado } from '../fala/transcricao/narrado.ts';
import { exec, probe } from '../programas/ff.ts';
import { cortarPrevia, wpmDe } from './vozes/sintetizar.ts';
import { lerListaSapi, lerListaSay, rateSapi } from './vozes/sistemas.ts';
import { listar, sintetizar } from './vozes.ts';

/**
 * Each `encenar` starts the record of `chamadas` afresh and takes one scene per expected run, so
 * the counts below hold from the latest staging only.
 */
const { mac, windows, encenar, chamadas, soltar } = fingirVozesDoSistema();
const novaPasta = (nome = 'narracoes-') => mkdtempSync(join(pastaDeTeste(), nome));
const LUCIANA = 'Luciana (Português (Brasil))';
const EDDYS = ['Eddy (Português (Brasil))', 'Eddy (English (US))'];

test('the lists of both systems are read whatever their names hold', () => {
  // A line without a locale is dropped, a repeated name keeps its first entry (Joana stays pt_PT),
  // and a `#` inside the example is part of it.
  const say =
    'Bad News   en_US  # Oh # no\nlixo\nJoana  pt_PT #Olá\r\nJoana  pt_BR # outra\nFlo (X (Y)) zh_CN_U # 你好';
  assert.deepEqual(
    lerListaSay(say).map(({ id, locale, idioma, tipo, exemplo }) => [id, locale, idioma, tipo, exemplo]),
    [
      ['Bad News', 'en_US', 'en', 'efeito', 'Oh # no'],
      ['Joana', 'pt_PT', 'pt', 'padrao', 'Olá'],
      ['Flo (X (Y))', 'zh_CN_U', 'zh', 'personagem', '你好'],
    ],
  );
  // One voice arrives as a bare object instead of an array, here behind a byte order mark.
  // `zh-Hans` names a script and no region, hence `zh_XX`; an entry without a name is dropped.
  const casos: [saida: string, lidas: string[]][] = [
    ['\ufeff{"Name":"Maria","Culture":"pt-BR"}', ['Maria pt_BR']],
    ['[{"Name":"Hui","CultureName":"zh-Hans"},{"Culture":"en-US"},{"Name":"Hui"}]', ['Hui zh_XX']],
    ['', []],
  ];
  for (const [saida, lidas] of casos)
    assert.deepEqual(
      lerListaSapi(saida).map(({ id, locale }) => `${id} ${locale}`),
      lidas,
    );
});

test('a speed becomes the pace of each system, and a preview takes whole sentences', () => {
  // Speed 1 is 180 words a minute, so 0.8 gives 144 and 1.3 gives 234. Empty and absent both count
  // as 1.
  assert.deepEqual(
    [0.8, '1.3', '', undefined].map((v) => wpmDe(v).wpm),
    [144, 234, 180, 180],
  );
  // The expected steps fit ten per unit of speed, halves rounded up: 1.15 is 1.5 steps, so 2.
  // Subtracting 1 before multiplying by 10 would give 1.4999999999999991, and so 1.
  assert.deepEqual([0.8, 1, 1.15, 1.25, 1.3].map(rateSapi), [-2, 0, 2, 3, 3]);
  // 89 characters: two sentences and their space make 179, and "Fim." would make 184. Speed 1 has
  // room for the first figure but not the second, and 0.8 for one sentence only.
  const frase = `${'a'.repeat(88)}.`;
  assert.equal(cortarPrevia(`${frase} ${frase} Fim.`, 1), `${frase} ${frase}`);
  assert.equal(cortarPrevia(`${frase} ${frase} Fim.`, 0.8), frase);
  // A first sentence over the limit is kept whole, not cut midway: 300 letters and the mark.
  assert.equal(cortarPrevia(`${'a'.repeat(300)}! Fim.`, 1).length, 301);
});

test('the voices of a language come first, and a language without any says how to get one', async () => {
  const pt = await listar({ idioma: 'pt' }, mac);
  assert.deepEqual(
    [pt.vozes, pt.outras].map((vozes) => vozes.map(({ id }) => id)),
    [
      [LUCIANA, EDDYS[0], 'Joana'],
      ['Samantha', EDDYS[1], 'Albert'],
    ],
  );
  // Listing a language without voices succeeds with a warning, while `sintetizar` rejects the same
  // language in the next test. `total` still counts the voices of other languages.
  const ja = await listar({ idioma: 'ja' }, windows);
  assert.deepEqual([ja.plataforma, ja.semProvaEmPC, ja.total, ja.vozes], ['windows', true, 2, []]);
  assert.match(ja.aviso!, /^nenhuma voz de "ja" instalada — instale em Configurações.*uma das 2 vozes/);
});

test('a request is refused before anything is spoken', async () => {
  encenar();
  // The limits are probed one step outside: 4001 characters and 1.31. Where the voice is the
  // trouble, the error also carries `vozes`, the names to choose from.
  const casos: [pedido: object, recusa: object][] = [
    [{ texto: ' \n ' }, { message: /^não há texto para narrar/ }],
    [{ texto: 'a'.repeat(4001) }, { message: /^o texto tem 4001 caracteres e o teto é 4000/ }],
    [{ velocidade: 1.31 }, { message: /^velocidade=1.31 está fora da faixa \(0.8 a 1.3\)/ }],
    [{ velocidade: 'rápida' }, { message: /^velocidade=rápida está fora/ }],
    [{ idioma: 'xx' }, { message: /^idioma "xx" não existe — use pt · en · / }],
    [{ voz: 'Eddy' }, { message: /^a voz "Eddy" existe em 2 idiomas — use o nome completo: /, vozes: EDDYS }],
    [{ voz: 'Zé' }, { message: /máquina — as vozes de pt são: Luc/, vozes: [LUCIANA, EDDYS[0], 'Joana'] }],
    [{ idioma: 'ja' }, { message: /^nenhuma voz de "ja" instalada/ }],
  ];
  for (const [pedido, recusa] of casos)
    await assert.rejects(sintetizar({ texto: 'Olá', ...pedido }, mac), recusa);
  await assert.rejects(sintetizar({ texto: 'Olá' }, { ...mac, sistema: 'linux' }), {
    codigo: 'NAO_SUPORTADO',
  });
  assert.deepEqual(chamadas(), []);
});

/**
 * The text is looked up by a hash of the file's content, not by its path.
 */
const textoDe = async (arquivo: string) => textoNarrado(await hashDoConteudo(arquivo));

test('equal requests share one run and then its levelled file', async () => {
  encenar();
  const pasta = novaPasta();
  // The text starts like an option of `say` and has a double space, which is narrated as one: "-v
  // Olá", 6 characters.
  const pedido = { texto: '-v  Olá', voz: 'Albert', velocidade: 1.3, nome: 'Aula 1: ação.qbrn', pasta };
  // Both calls start before either ends, so the second must join the run in progress; the cache is
  // tried only by `depois`.
  const [{ arquivo, lufs, aviso, ...feita }, junto] = await Promise.all([
    sintetizar(pedido, mac),
    sintetizar(pedido, mac),
  ]);
  assert.deepEqual(feita, {
    duracao: 1,
    loudnessOk: true,
    voz: 'Albert',
    idioma: 'en',
    locale: 'en_US',
    velocidade: 1.3,
    wpm: 234,
    previa: false,
    texto: '-v Olá',
    cortado: false,
    caracteres: 6,
  });
  assert.ok(Math.abs(lufs! + 16) <= 1, `${lufs}`);
  assert.match(aviso!, /voz de efeito/);
  assert.match(basename(arquivo), /^narracao-Aula-1-acao-[0-9a-f]{10}\.wav$/);
  assert.equal(await textoDe(arquivo), '-v Olá');
  const formato = await probe(arquivo, { campos: 'stream=codec_name,sample_rate,channels', como: 'valores' });
  assert.equal(formato.trim(), 'pcm_s24le,48000,2');
  const depois = await sintetizar(pedido, mac);
  assert.deepEqual(
    [junto.arquivo, depois.arquivo, depois.doCache, depois.aviso],
    [arquivo, arquivo, true, undefined],
  );
  const cru = arquivo.replace(/wav$/, 'say.wav');
  // The `--` ends the options; without it, this text would be read as another `-v`.
  assert.deepEqual(
    chamadas().map(({ args }) => args),
    [['-v', 'Albert', '-r', '234', '-o', cru, '--data-format=LEF32@48000', '--', '-v Olá']],
  );
  assert.deepEqual(readdirSync(pasta), [basename(arquivo)]);

  // Earlier versions left short sentences far too quiet.
  const baixa = join(pasta, 'baixa.wav');
  // About -16 LUFS becomes about -31. Under the cached name, this file must be rejected and the
  // voice run a second time.
  await exec(['-v', 'error', '-i', arquivo, '-af', 'volume=-15dB', '-c:a', 'pcm_s24le', baixa]);
  renameSync(baixa, arquivo);
  const refeita = await sintetizar(pedido, mac);
  assert.deepEqual([refeita.lufs, refeita.doCache, chamadas().length], [lufs, undefined, 2]);
});

test('on Windows no value becomes part of the script, and a preview ends at 12 s', async () => {
  encenar({ segundos: 13 });
  // PowerShell takes the curly apostrophe for a quote, so this path would break a script it was
  // pasted into.
  const pasta = novaPasta('d’água-');
  // One sentence of 204 characters, so the preview keeps it whole and drops only "Resto."; the 13
  // s of sound are then cut to 12.
  const texto = `${'ação '.repeat(40)}fim.`;
  const feita = await sintetizar({ texto: `${texto} Resto.`, velocidade: 0.8, previa: true, pasta }, windows);
  assert.deepEqual([feita.voz, feita.duracao, feita.cortado], ['Microsoft Maria Desktop', 12, true]);
  const { args, env, entrada } = chamadas()[0]!;
  assert.doesNotMatch(args.join(' '), /Maria|água|ação/);
  const QB_FALA_ARQUIVO = feita.arquivo.replace(/wav$/, 'say.wav');
  // Voice, pace and path travel in the environment, and the text through standard input.
  assert.deepEqual(env, { QB_FALA_VOZ: 'Microsoft Maria Desktop', QB_FALA_RITMO: '-2', QB_FALA_ARQUIVO });
  assert.equal(entrada, texto);
  assert.equal(await textoDe(feita.arquivo), null);
});

test('a voice that fails is not tried again, and leaves nothing', async () => {
  const pasta = novaPasta();
  // The message quotes the last line of the error output, or the exit code where there is none.
  // The third run exits well but leaves too little sound.
  const casos = [
    [{ status: 1, stderr: 'a\nsem memória\n' }, /recusou o texto \(sem memória\)$/],
    [{ status: 3 }, /recusou o texto \(código 3\)$/],
    [{ segundos: 0.01 }, /não produziu áudio/],
  ] as const;
  for (const [cena, frase] of casos) {
    encenar(cena);
    await assert.rejects(sintetizar({ texto: 'Olá', pasta }, mac), frase);
    assert.deepEqual([chamadas().length, readdirSync(pasta)], [1, []]);
  }
});

test('a run whose file stops growing is started again, three times at most; a slow one goes on', async (t) => {
  // Only `setInterval` is faked, so the other timers still run in real time.
  t.mock.timers.enable({ apis: ['setInterval'] });
  const pasta = novaPasta();
  const rodada = (n: number) => esperar(`run ${n}`, () => chamadas()[n - 1]);
  encenar({ presa: true }, { presa: true }, { presa: true });
  const travada = assert.rejects(sintetizar({ texto: 'Olá', pasta }, mac), /travou 3× seguidas \(macOS\)/);
  // The clock moves only once the run is recorded; an earlier tick would not count towards its
  // stall.
  for (const n of [1, 2, 3]) {
    await rodada(n);
    t.mock.timers.tick(27_000);
  }
  await esperar('the third stall', travada);

  // Its own exit status shows that the slow run was left to finish, and spares levelling a file.
  encenar({ presa: true, status: 7 });
  const lenta = assert.rejects(sintetizar({ texto: 'Olá', pasta }, mac), /\(código 7\)$/);
  const { args } = await rodada(1);
  // 60 s pass in all, far beyond the 27 s that ended each stalled run, but the file grows after
  // every 20 s. `args[5]` is the path that follows `-o`.
  for (let i = 0; i < 3; i++) {
    t.mock.timers.tick(20_000);
    appendFileSync(args[5]!, 'som');
  }
  soltar();
  await esperar('the slow narration', lenta);
  assert.deepEqual([args[1], chamadas().length], [LUCIANA, 1]);
});
