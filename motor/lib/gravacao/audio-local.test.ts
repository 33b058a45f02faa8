/*
 * Exercises the local audio engine's client against a fake engine that `fingirMotorDeAudio` lays
 * out for each test. `encenar` sets how the coming program runs behave, and `chamadas` tells which
 * programs were started and with what arguments, so a test can prove that a cached or refused
 * request started nothing. The tests go from the engine's state and the voice list, through
 * validation, to narration, music and cloning, and end with failing jobs. Those that write audio
 * do so in a fresh folder of their own, so its listing shows exactly what was left behind.
 */
import assert from 'node:assert/strict';
import {
  mkdtempSync,
  readdirSync,
  readFileSync,
  realpathSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { esperar } from '../../../testes/esperar.ts';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { fingirMotorDeAudio } from '../../../testes/vozes.ts';
import { vive } from '../sistema/dono.ts';
import { pastaDados } from '../sistema/plataforma.ts';
import { primeiraFrase } from './audio-local/fala.ts';
import {
  clonar,
  criarTrilha,
  estado,
  falar,
  listarNeurais,
  validarClone,
  validarFala,
  validarTrilha,
} from './audio-local.ts';

const novaPasta = () => mkdtempSync(join(pastaDeTeste(), 'entregas-'));
const FALA = { texto: 'Olá', voz: 'neural:bruno' };
/**
 * The double space must come out as one in the term and in the name. The Node executable serves as
 * the sample merely because it is a file that surely exists.
 */
const CLONE = { dono: 'Zé  da Silva', amostra: process.execPath, autorizacao: true };

test('the state follows what is on the disk at that moment', async () => {
  const { raiz, dados, biblioteca } = fingirMotorDeAudio();
  // Spanish is absent because it needs a model file of its own, while these seven share the
  // multilingual one.
  const locucao = ['en', 'fr', 'de', 'it', 'ja', 'ko', 'zh'];
  assert.deepEqual(await estado(), {
    pronto: true,
    voz: true,
    musica: true,
    locucao,
    motivo: null,
    raiz,
    dados,
  });

  // Losing the library folder takes away only its voices and cloning. The engine still counts as
  // ready, so `motivo` is null and `validarClone` falls back on its own message.
  rmSync(biblioteca, { recursive: true });
  assert.equal((await validarFala({ texto: 'Hi', voz: 'locucao-en' })).voz.locale, 'en_US');
  await assert.rejects(validarClone(CLONE), { codigo: 'INDISPONIVEL', message: /não está disponível/ });

  // Each pair is the content of `_env.sh` and the data folder it must lead to. The commented line
  // doesn't count, the first real `A=` wins over `/y`, and quotes, trailing spaces and the
  // carriage return are dropped. Without an `A=` line a relative name is resolved against the
  // engine's folder.
  const linhas = [
    ['# A=/x\nA="/um disco/som"  \r\nA=/y', '/um disco/som'],
    ['A=/dados/audio', '/dados/audio'],
    ['B=1', join(raiz, 'dados-nao-declarados')],
  ] as const;
  for (const [texto, pasta] of linhas) {
    writeFileSync(join(raiz, '_env.sh'), texto);
    const { pronto, motivo } = await estado();
    assert.ok(!pronto && motivo?.startsWith(`os modelos de áudio ficam em ${pasta} — conecte`), `${motivo}`);
  }
  // The data folder is still missing here, yet the message is about the installation, because the
  // programs are checked first. The empty requests show that the engine's state is judged before
  // the fields.
  rmSync(join(raiz, 'trilha'));
  const message = `o motor de áudio local não está instalado em ${raiz}`;
  for (const validar of [validarFala, validarTrilha, validarClone])
    await assert.rejects(validar({}), { codigo: 'INDISPONIVEL', message });
});

test('clones are listed first, and internal, incomplete or damaged profiles not at all', async () => {
  const { biblioteca } = fingirMotorDeAudio();
  // `_base` falls out by its underscore, `rota` by its broken JSON and `sem` because it gets no
  // recording. `ze` also shows that the origin is matched in any case.
  const perfis = {
    _base: '{}',
    rota: '{',
    ze: '{"origem":"CLONE","dono":"Zé"}',
    'voz-grave': '{}',
    sem: '{}',
  };
  for (const [perfil, ficha] of Object.entries(perfis)) {
    writeFileSync(join(biblioteca, `${perfil}.json`), ficha);
    if (perfil !== 'sem') writeFileSync(join(biblioteca, `${perfil}.wav`), '');
  }
  const vozes = await listarNeurais(await estado());
  // By file name `ze` would come last of the library, so its first place proves the sorting of
  // clones. The others keep their alphabetical order, and the languages follow.
  assert.deepEqual(
    vozes.slice(0, 5).map(({ id, nome, categoria }) => [id, nome, categoria]),
    [
      ['neural:ze', 'Zé (clone)', 'Clones autorizados'],
      ['neural:ana-clara', 'Ana Clara', 'Narração'],
      ['neural:bruno', 'bruno', 'Vozes'],
      ['neural:voz-grave', 'voz grave', 'Vozes'],
      ['neural:locucao-en', 'English', 'Locução por idioma'],
    ],
  );
});

test('each request is checked in full', async () => {
  fingirMotorDeAudio();
  const fala = (mais: object) => validarFala({ ...FALA, ...mais });
  const trilha = (mais: object) => validarTrilha({ descricao: 'pop', ...mais });
  const clone = (mais: object) => validarClone({ ...CLONE, ...mais });
  // Each case spoils a request that is otherwise valid, so the message must come from the changed
  // field alone.
  const casos: [(mais: object) => Promise<unknown>, object, RegExp][] = [
    [fala, { texto: 'a'.repeat(2001) }, /o texto tem 2001 caracteres/],
    [fala, { voz: '' }, /"\(vazia\)" não existe — as da biblioteca são: ana-clara, bruno, locucao-en/],
    [fala, { cartoon: 1.61 }, /vai de 0.7 a 1.6/],
    [fala, { cartoon: 'alto' }, /vai de 0.7 a 1.6/],
    [fala, { voz: 'locucao-en', cartoon: 1.2 }, /só nas vozes da biblioteca/],
    [fala, { voz: 'locucao-en', estilo: 'calmo' }, /só nas vozes da biblioteca/],
    [trilha, { descricao: ' ab ' }, /descreva a trilha/],
    [trilha, { descricao: 'a'.repeat(513) }, /tem 513 caracteres/],
    [trilha, { duracao: 9.9 }, /vai de 10 a 600 s/],
    [trilha, { bpm: 29.4 }, /vai de 30 a 300 BPM/],
    [trilha, { seed: 'x' }, /a seed é um número inteiro/],
    [clone, { autorizacao: 'true' }, /é preciso declarar/],
    [clone, { dono: 'Zé' }, /nome completo/],
    [clone, { nome: '!?' }, /dê um nome/],
    [clone, { nome: 'Ana Clara' }, /já existe uma voz "ana-clara"/],
    [clone, { amostra: '/nada.wav' }, /a amostra de voz não existe/],
  ];
  for (const [validar, mais, frase] of casos) await assert.rejects(validar(mais), frase);
  // The limits themselves are accepted: the two leading spaces are trimmed before counting, which
  // leaves exactly 2000 characters.
  await fala({ texto: `  ${'a'.repeat(2000)}`, cartoon: 1.6 });
  // Tempo is rounded before its range is checked: 29.6 becomes 30 and passes, while 29.4 above
  // becomes 29 and is refused. An empty seed turns into -1, and the missing duration into 30.
  const { duracao, bpm, seed } = await trilha({ bpm: 29.6, seed: '' });
  assert.deepEqual([duracao, bpm, seed], [30, 30, -1]);
  // The point in "3.5" doesn't end a sentence. Text without an end is cut between words: 20 words
  // of 7 letters and 19 spaces make 159 characters, and the ellipsis brings it to 160.
  assert.deepEqual(['São 3.5 kg! Sim.', 'sem ponto', 'palavra '.repeat(30)].map(primeiraFrase), [
    'São 3.5 kg!',
    'sem ponto',
    `${'palavra '.repeat(20).trim()}…`,
  ]);
});

test('a narration is made once, and its text is never read as an option', async () => {
  const { raiz, dados, chamadas } = fingirMotorDeAudio();
  const pasta = novaPasta();
  const pedido = { ...FALA, texto: '--oi. Tchau.', estilo: '(calmo)', cartoon: 1.2, nome: 'Aula 1.2', pasta };
  // Both are asked for at once, so the second must find the first one's file instead of starting
  // the engine again.
  const [feita, repetida] = await Promise.all([falar(pedido), falar(pedido)]);
  assert.match(basename(feita.arquivo), /^narracao-aula-1-2-bruno-[0-9a-f]{10}\.wav$/);
  assert.deepEqual([feita.duracao, feita.loudnessOk, feita.doCache], [1, true, undefined]);
  assert.deepEqual(repetida, { ...feita, doCache: true });
  const previa = await falar({ texto: '-Hi. Bye.', voz: 'neural:locucao-en', previa: true, pasta });
  assert.deepEqual([previa.texto, previa.cortado, previa.nome], ['-Hi.', true, 'English']);

  const [base, baseDaPrevia] = [feita, previa].map(({ arquivo }) => arquivo.replace('.wav', '-cru'));
  // Three requests, two runs. The space put before each text keeps "--oi" and "-Hi." from looking
  // like options to the program.
  assert.deepEqual(
    chamadas().map(({ programa, args }) => [programa, ...args]),
    [
      [
        'estudio-voz',
        'falar',
        'bruno',
        ' --oi. Tchau.',
        '--saida',
        base,
        '--estilo',
        '(calmo)',
        '--cartoon',
        '1.2',
      ],
      ['voz', ' -Hi.', '--lang', 'en', '--saida', baseDaPrevia],
    ],
  );
  // The real path is compared because a process reports its working folder with symbolic links
  // resolved, and the temporary folder may lie behind one.
  const { cwd, env } = chamadas()[1]!;
  assert.deepEqual([cwd, env], [realpathSync(raiz), { QUOBRIN_CHAMOU: '1', VOZ_DIR: join(dados, 'vozes') }]);
  // The raw "-cru" outputs must be gone once the finished files are in place.
  assert.deepEqual(readdirSync(pasta).sort(), [basename(feita.arquivo), basename(previa.arquivo)]);
});

test('music with a fixed seed is found again with its key; a random seed is always made anew', async () => {
  const { chamadas, encenar } = fingirMotorDeAudio();
  const pasta = novaPasta();
  const pedido = { descricao: 'pop  leve', duracao: 10, seed: 7, pasta };
  // The result tells the length of the file, and the note beside it the length that was asked for.
  encenar({ segundos: 1 });
  const feita = await criarTrilha(pedido);
  // Loudness is measured from the audio, so it is taken out of the exact comparison and held to
  // within 1 of -14 instead.
  const { arquivo, lufs, ...resto } = feita;
  const musica = { descricao: 'pop leve', seed: 7, bpm: 96, tom: 'C major' };
  assert.deepEqual(resto, { ...musica, duracao: 1, loudnessOk: true });
  assert.ok(Math.abs(lufs! + 14) <= 1, `${lufs}`);
  assert.deepEqual(await criarTrilha(pedido), { ...feita, doCache: true });
  // `criada` changes with every run and is left out. The other fields must match in full.
  const { criada, ...ficha } = JSON.parse(readFileSync(arquivo.replace(/wav$/, 'json'), 'utf8'));
  assert.deepEqual(
    [ficha, readdirSync(pasta).length, chamadas().length],
    [{ ...musica, duracaoPedida: 10 }, 2, 1],
  );

  // Two runs that end well but write no audio. The list of calls starts anew here, so the two read
  // below are the random ones.
  encenar({ status: 0 }, { status: 0 });
  const sorteada = () => assert.rejects(criarTrilha({ ...pedido, seed: -5, bpm: 120 }), /sem gravar o áudio/);
  await Promise.all([sorteada(), sorteada()]);
  const [uma, outra] = chamadas().map(({ args }) => args);
  const args = ['pop leve', '--duracao', '10', '--variacoes', '1', '--saida', '--seed', '-5', '--bpm', '120'];
  // Position 6 is the output path. It is taken out to compare the rest, then checked to differ, or
  // two random pieces made at once would share one file.
  assert.deepEqual(uma!.toSpliced(6, 1), args);
  assert.notEqual(uma![6], outra![6]);
});

test('of two clones of one name the second is refused, and the first keeps its consent term', async () => {
  const { chamadas } = fingirMotorDeAudio();
  // Both names reduce to "ze-da-silva". The profile doesn't exist yet when the two are asked for,
  // so the second can be refused only by the check made when its turn comes.
  const [voz] = await Promise.all([
    clonar(CLONE),
    assert.rejects(
      clonar({ ...CLONE, nome: 'ze da silva', dono: 'Outro' }),
      /já existe uma voz "ze-da-silva"/,
    ),
  ]);
  assert.deepEqual(voz, {
    voz: 'neural:ze-da-silva',
    nome: 'Zé da Silva (clone)',
    perfil: 'ze-da-silva',
    transcricao: 'esta é a minha voz',
  });
  const termo = join(pastaDados(), 'termos-de-voz', 'ze-da-silva.txt');
  assert.deepEqual(
    chamadas().map(({ args }) => args),
    [['clonar', 'ze-da-silva', process.execPath, '--termo', termo, '--dono', 'Zé da Silva']],
  );
  assert.match(
    readFileSync(termo, 'utf8'),
    /^TERMO.*\n\nDono da voz: Zé da Silva\nPerfil: ze-da-silva\nData: 2/,
  );
  // The mask drops the file type bits and keeps the permissions: only the owner may read or write
  // the term.
  assert.equal(statSync(termo).mode & 0o777, 0o600);
});

test('a job that fails or passes its deadline says why, and the next one runs', async (t) => {
  // Only `setInterval` is replaced, so the 15 minutes can pass at once.
  t.mock.timers.enable({ apis: ['setInterval'] });
  const { encenar, chamadas } = fingirMotorDeAudio();
  const pasta = novaPasta();
  // The order matters, as each run takes the next scene. The marked line in the output wins over
  // stderr and Python warnings, the exit code is told when nothing was printed, and a hundredth of
  // a second counts as no audio.
  const casos = [
    [{ presa: true }, /passou de 15 min sem terminar/],
    [
      { status: 1, stderr: 'x\n', stdout: '🔴  voz rouca\nUserWarning: y\n  warn(z)\n' },
      /recusou \(voz rouca\)$/,
    ],
    [{ status: 1 }, /recusou \(código 1\)$/],
    [{ segundos: 0.01 }, /terminou sem gravar o áudio/],
  ] as const;
  encenar(...casos.map(([cena]) => cena));
  // Not awaited yet: the first job hangs until the clock is moved below, and the other three wait
  // behind it.
  const falhas = Promise.all(casos.map(([, frase]) => assert.rejects(falar({ ...FALA, pasta }), frase)));
  // The clock may move only once the program runs, and its pid is needed to see it end.
  const { pid } = await esperar('the first job', () => chamadas()[0]);
  t.mock.timers.tick(15 * 60_000);
  await esperar('all jobs to fail', falhas);
  await esperar('the late program to be gone', async () => !(await vive({ pid, inicio: null })));
  assert.deepEqual(readdirSync(pasta), []);
});
