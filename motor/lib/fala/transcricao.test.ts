/*
 * Runs the transcription from a sound file to the finished reading, with a pretended whisper in
 * place of the real program. A test lays out answers with fingirWhisper, has a made sound
 * transcribed, and then looks at the result and at the arguments of the calls that chamadas
 * returns. Answers are taken in the order of the calls, so their order in a test is part of what
 * it checks. Readings, learned words, the model file and the config lie outside the tests and are
 * shared by them, which is why most tests wait for one step before the next.
 */
import assert from 'node:assert/strict';
import { copyFileSync, existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, test } from 'node:test';
import { midia, pastaDeTeste } from '../../../testes/midia.ts';
import { type Dito, fingirModelo, fingirWhisper, somDeFala } from '../../../testes/whisper.ts';
import { mudarConfig } from '../sistema/config.ts';
import {
  arquivoAprendizado,
  carregar,
  ensinarCorrecao,
  ensinarTermo,
  esquecerTermo,
  salvar,
} from './aprendizado.ts';
import {
  doCache,
  doCacheCom,
  existeNoCache,
  FaltaInstalar,
  guardarTextoNarrado,
  hashDoConteudo,
  normalizarIdioma,
  pastaDeLeituras,
  transcrever,
} from './transcricao.ts';

// A reading left by an earlier test could be served instead of a new hearing, and learned words
// would change texts. The model is put back because some tests delete it. The config isn't reset
// here, so a language set with mudarConfig isn't undone by this hook.
beforeEach(() => {
  rmSync(pastaDeLeituras(), { recursive: true, force: true });
  rmSync(arquivoAprendizado(), { force: true });
  fingirModelo();
});

/**
 * A word, then its beginning and end in milliseconds from the start of the part that is heard, not
 * of the whole file. A fourth entry may give more, such as the certainty `p`.
 */
const OLA: Dito[] = [
  [' Olá', 100, 400],
  [' mundo', 400, 900],
];
/**
 * Temporary folders of a hearing that still lie in the system's folder. None may be left, whether
 * the hearing went well, failed or was cancelled.
 */
const restos = (): string[] => readdirSync(tmpdir()).filter((nome) => nome.startsWith('qb-tr-'));

/** What follows an option in the arguments of a call. */
const valor = (args: string[] | undefined, opcao: string) => args?.[args.indexOf(opcao) + 1];

test('long pauses part the hearing', async () => {
  // Made up over the quiet before the speech, and carried into the one behind it.
  const segmentos: Dito[][] = [
    [[' Obrigado!', 0, 150]],
    [
      [' Olá', 250, 550],
      [' mundo', 550, 1800, { dtw: 118 }],
    ],
  ];
  // The second part begins at 4.75 s. "Olá" at 250 ms thus lies at 5 s, while "Obrigado!" ends at
  // 4.9 s, before anybody speaks, and is dropped. "mundo" would last until 6.55 s and is cut at 6
  // s, where the speech ends.
  const chamadas = fingirWhisper({ idioma: 'pt', segmentos: [OLA] }, { idioma: 'gl', segmentos });
  const som = await somDeFala(7, [1, 2], [5, 6]);
  const ditos: string[] = [];
  const { palavras, comVoz, ...resto } = await transcrever(som, {
    aoAndar: (texto) => ditos.push(texto),
  });
  // Each part begins a quarter of a second before its speech.
  assert.deepEqual(palavras, [
    { texto: 'Olá', de: 1, ate: 1.18, nivel: -13.5 },
    { texto: 'mundo', de: 1.18, ate: 1.66, nivel: -13.5 },
    { texto: 'Olá', de: 5, ate: 5.3, nivel: -13.5 },
    { texto: 'mundo', de: 5.3, ate: 6, nivel: -13.5 },
  ]);
  assert.deepEqual(comVoz, [
    { de: 1, ate: 2 },
    { de: 5, ate: 6 },
  ]);
  // The two words put right above are counted in `ajustes`: one trimmed to the sound, one dropped
  // for lack of speech. The "gl" of the second answer has no effect, since that part was already
  // asked for in "pt".
  assert.deepEqual(resto, {
    arquivo: som,
    idioma: 'pt',
    idiomaPedido: 'auto',
    modelo: 'base',
    guiado: false,
    duracao: 6,
    texto: 'Olá mundo Olá mundo',
    trocas: [],
    sugestoes: [],
    promptUsado: null,
    confianca: { media: 0.9, fracas: 0, veredito: 'bom', sugereModeloMaior: false },
    ajustes: { aparadasNoSom: 1, descartadasSemFala: 1 },
    semFala: false,
    doCache: false,
  });
  assert.deepEqual(ditos, ['ouvindo o áudio…']);
  const [primeira, segunda, ...mais] = chamadas();
  assert.deepEqual([valor(primeira, '-l'), valor(segunda, '-l'), mais], ['auto', 'pt', []]);
  // One transcription is one sample in the statistics, however many parts it was heard in.
  assert.equal(carregar().confianca.amostras, 1);
  assert.deepEqual(restos(), []);
});

// The part begins at 4.75 s, which would put a word at 100 ms to 4.85 s. It is moved to 5 s, where
// the sound begins.
test('a first word after seconds of silence lies where it is said', async () => {
  fingirWhisper({ segmentos: [OLA] });
  const { palavras } = await transcrever(await somDeFala(8, [5, 6]));
  assert.deepEqual([palavras.length, palavras[0]?.de], [2, 5]);
});

// Parts are heard from the longest to the shortest: 4.5 s, 2 s, 0.5 s. The first yields only a
// note of music, so its "en" decides nothing and the next is asked with "auto" again. The text
// still follows the order of time, with "oi" first.
test('the language of the longest part with words holds for the others', async () => {
  const musica: Dito[] = [[' [Música]', 0, 4000]];
  const chamadas = fingirWhisper(
    { idioma: 'en', segmentos: [musica] },
    { idioma: 'pt', segmentos: [[[' conversa', 0, 1800]]] },
    { idioma: 'ja', segmentos: [[[' oi', 0, 500]]] },
  );
  const ouvida = await transcrever(await somDeFala(14, [0, 0.5], [3.5, 8], [11, 13]));
  assert.deepEqual([ouvida.idioma, ouvida.texto], ['pt', 'oi conversa']);
  assert.deepEqual(
    chamadas().map((args) => valor(args, '-l')),
    ['auto', 'auto', 'pt'],
  );
});

// The option "-of" shows which part a call hears. Part 0, the longest, is taken for Latin at 0.65,
// so part 1 is also asked openly and settles on "pt" at 0.96. Part 2 follows in that language, and
// part 0 is heard once more in it.
test('where whisper is not sure of the longest part, the surest of the long ones decides', async () => {
  const chamadas = fingirWhisper(
    resposta('la', 8, 0.65),
    resposta('pt', 7, 0.96),
    resposta('pt', 6),
    resposta('pt', 8),
  );
  const { idioma } = await transcrever(await somDeFala(30, [0, 8], [11, 18], [21, 27]));
  assert.equal(idioma, 'pt');
  assert.deepEqual(
    chamadas().map((args) => `${valor(args, '-of')} ${valor(args, '-l')}`),
    ['s1-0 auto', 's1-1 auto', 's1-2 pt', 's1-0 pt'],
  );
});

/**
 * An answer with two words a second, each half a second long, so that it seems a dense talk of the
 * given length. The count is rounded up: 2.4 s give five words, the last of which ends at 2.5 s.
 */
const resposta = (idioma: string, segundos: number, certeza = 0.97) => {
  const palavras = Array.from({ length: Math.ceil(segundos * 2) }, (_, i): Dito => {
    return [' palavra', i * 500, i * 500 + 500];
  });
  return { idioma, certeza, segmentos: [palavras] };
};

test('a language that was found out before anybody spoke is not that of the talk', async () => {
  const fala = (texto: string, de: number): Dito[] => [[` ${texto}`, de, de + 1000]];
  // A soft tone for 33 seconds, then a loud one for two. Whisper finds the language from the first
  // thirty seconds, so here it judges before any of the words.
  const musica = await midia('abertura.wav', [
    ...['-f', 'lavfi', '-i', "aevalsrc='(0.02+0.3*gte(t,33))*sin(1400*t)':s=16000:d=35"],
  ]);
  // Puts language, text and calls into one flat list, so that a single comparison covers the
  // result and the way to it. Without `refazer`, the second use would be served the reading of the
  // first.
  const ouvir = async (...respostas: Parameters<typeof fingirWhisper>) => {
    const chamadas = fingirWhisper(...respostas);
    const { idioma, texto } = await transcrever(musica, { refazer: true });
    return [idioma, texto, ...chamadas().map((args) => `${valor(args, '-of')} ${valor(args, '-l')}`)];
  };
  // Translated: where the words begin, the language is asked for again.
  const traduzida = await ouvir(
    { idioma: 'en', certeza: 0.56, segmentos: [fala('Hello', 33_000)] },
    { idioma: 'es', certeza: 0.99, segmentos: [fala('Hola', 0)] },
    { idioma: 'es', segmentos: [fala('Hola', 33_000)] },
  );
  assert.deepEqual(traduzida, ['es', 'Hola', 's1-0 auto', 's1-0-idioma auto', 's1-0 es']);
  // No word heard: the interface's language is the likeliest.
  const muda = await ouvir(
    { idioma: 'en', certeza: 0.56, segmentos: [] },
    { idioma: 'pt', segmentos: [fala('Olá', 33_000)] },
  );
  assert.deepEqual(muda, ['pt', 'Olá', 's1-0 auto', 's1-0 pt']);
});

test('loud speech without a word behind a faint voice is heard as a part of its own', async () => {
  const chamadas = fingirWhisper(
    { segmentos: [[[' Longe.', 0, 1000]], [[' Depois.', 7000, 8000]]] },
    { idioma: 'gl', segmentos: [[[' Bem', 1000, 1300]], [[' pertinho.', 3400, 4000]]] },
  );
  // Faint during the first second, silent for one, loud from 2 to 5 s, and loud again from 7 to 8
  // s. The first answer has words for the first and the last stretch only, which leaves the middle
  // one to be heard again.
  const volume = 'if(lt(t,1),0.01,0.3)*(lt(t,1)+gte(t,2)*lt(t,5)+gte(t,7))';
  const som = await midia('lapela.wav', [
    ...['-f', 'lavfi', '-i', `aevalsrc='${volume}*sin(1400*t)':s=16000:d=8`],
  ]);
  const { palavras, idioma } = await transcrever(som);
  // The times of the second answer count from 1 s: "Bem" at 1000 ms lies at 2 s, and "pertinho."
  // at 3400 ms lies at 4.4 s. Its words are set between those of the first hearing by time.
  assert.deepEqual(
    palavras.map(({ texto, de, ate }) => [texto, de, ate]),
    [
      ['Longe.', 0, 1],
      ['Bem', 2, 2.3],
      ['pertinho.', 4.4, 5],
      ['Depois.', 7, 8],
    ],
  );
  assert.deepEqual([idioma, chamadas().map((args) => valor(args, '-l'))], ['pt', ['auto', 'pt']]);
});

test('a take that is short, or whose language was guessed, is heard in that of the longest speech of its film', async () => {
  const [curta, outra, longa, estrangeira, chutada, nova, inglesa, italiana] = [
    await somDeFala(1, [0, 1]),
    await somDeFala(2, [0, 2]),
    await somDeFala(12, [0, 12]),
    await somDeFala(8, [0, 8]),
    await somDeFala(9, [0, 9]),
    await somDeFala(3, [0, 3]),
    await somDeFala(6, [0, 6]),
    await somDeFala(7, [0, 7]),
  ];
  // `ouve` lists the languages that whisper is asked for in a step, in order; null means that a
  // stored reading serves and nothing is heard. The steps build on each other: each finds the
  // readings that those before it have left, so they can't be moved or run alone.
  const passos: [arquivo: string, opcoes: { filme?: string[]; idioma?: string }, ouve: string | null][] = [
    // Nothing is known yet.
    [curta, { filme: [curta, longa] }, 'auto'],
    [longa, { filme: [curta, longa] }, 'auto'],
    // It was taken for another language: once is enough to put that right.
    [curta, { filme: [curta, longa] }, 'pt'],
    [curta, { filme: [curta, longa] }, null],
    [curta, {}, null],
    [outra, { filme: [outra, longa, '/nada.mp4'] }, 'pt'],
    // The same take in a film of another language, and back.
    [estrangeira, { filme: [estrangeira, longa] }, 'auto'],
    [curta, { filme: [curta, estrangeira] }, 'en'],
    [curta, { filme: [curta, longa] }, null],
    [curta, { filme: [curta, estrangeira] }, null],
    // What the person names holds.
    [curta, { filme: [curta, longa], idioma: 'fr' }, 'fr'],
    // A guess tells nothing of the others, and gives way to what they tell, or else to the interface's language.
    [chutada, { filme: [chutada, nova] }, 'auto es'],
    [nova, { filme: [chutada, nova] }, 'auto'],
    [chutada, { filme: [chutada, nova, longa] }, 'pt'],
    [chutada, { filme: [chutada, nova, longa] }, null],
    [chutada, { filme: [chutada, estrangeira] }, 'en'],
    [chutada, { filme: [chutada, longa] }, null],
    // Where the others don't tell, nothing is left of what earlier films have told.
    [chutada, { filme: [chutada] }, 'auto es'],
    // English is spoken by people with any interface.
    [inglesa, {}, 'auto'],
    // A talk is believed also where whisper isn't quite sure of its language, and holds its own beside a word or two in another one.
    [italiana, {}, 'auto'],
    [italiana, { filme: [italiana, nova] }, null],
    [italiana, { filme: [italiana, longa] }, 'pt'],
  ];
  // One answer for each call that the steps expect, seventeen in all; a step with "auto es" takes
  // two of them. A new step that is to be heard needs its answer at the same place in this row, or
  // all later ones shift.
  const chamadas = fingirWhisper(
    resposta('ja', 0.9),
    resposta('pt', 12),
    resposta('pt', 0.9),
    resposta('pt', 0.9),
    resposta('en', 6),
    resposta('en', 0.9),
    resposta('fr', 0.9),
    resposta('gl', 8, 0.45),
    resposta('es', 8),
    resposta('pt', 2),
    resposta('pt', 8),
    resposta('en', 8),
    // Of Latin, whisper can be sure as well, and is wrong all the same.
    resposta('la', 8, 0.95),
    resposta('es', 8),
    resposta('en', 6, 0.45),
    resposta('it', 7, 0.69),
    resposta('pt', 7),
  );
  // Spanish is the interface's language here, which is why a guess with no better evidence from
  // the film is heard again in "es".
  await mudarConfig({ idioma: 'es' });
  for (const [i, [arquivo, opcoes, ouve]] of passos.entries()) {
    // The list of calls grows over all steps, so only those added by this one are compared.
    const antes = chamadas().length;
    const { idioma } = await transcrever(arquivo, opcoes);
    const novas = chamadas().slice(antes);
    const ouvidos = novas.map((args) => valor(args, '-l')).join(' ');
    assert.equal(ouvidos, ouve ?? '', `step ${i}`);
    // After "auto" alone the step doesn't say which language was found. With "auto es" the last
    // one asked for has to be the result.
    if (ouve && ouve !== 'auto') assert.equal(idioma, ouve.split(' ').at(-1));
  }
  // Whoever names no film sees what was heard last.
  assert.equal((await doCache(curta))?.idioma, 'en');
});

// Heard freely, the takes give "ja", "pt" and "pt". In the first round the second take still
// follows the longer first one into "ja", for the third isn't known yet. In the second round "pt"
// has two of three, and the first two takes are heard again in it, while the third keeps its
// reading. All remain marked as guesses.
test('where all takes are short, what most of them are in counts, whichever is heard first', async () => {
  await mudarConfig({ idioma: 'it' });
  const tomadas = await Promise.all([2.4, 2.2, 1.5].map((segundos) => somDeFala(segundos, [0, segundos])));
  const chamadas = fingirWhisper(
    resposta('ja', 2.4),
    resposta('pt', 2.2),
    resposta('ja', 2.2),
    resposta('pt', 1.5),
    resposta('pt', 2.2),
  );
  const ouvir = async (tomada: string) => {
    const { idioma, idiomaChutado = false } = await transcrever(tomada, { filme: tomadas });
    return [idioma, idiomaChutado];
  };
  const vezes = [];
  // One after the other, not at once: what a take is heard in depends on the readings that are
  // there before it.
  for (const tomada of [...tomadas, ...tomadas]) vezes.push(await ouvir(tomada));
  assert.deepEqual(vezes, [
    ...[
      ['ja', true],
      ['ja', true],
      ['pt', true],
    ],
    ...[
      ['pt', true],
      ['pt', true],
      ['pt', true],
    ],
  ]);
  assert.deepEqual(
    chamadas().map((args) => valor(args, '-l')),
    ['auto', 'auto', 'ja', 'auto', 'pt', 'pt'],
  );
});

// At 1.1 s even a certainty of 0.95 for "ja" isn't believed, and a second call asks for "pt". The
// take of 2.1 s is found to be "pt" by itself and needs one call.
test('a remark of a second is in the language of the interface, though whisper seems sure of another one', async () => {
  await mudarConfig({ idioma: 'pt' });
  const tomadas = await Promise.all([1.1, 2.1].map((segundos) => somDeFala(segundos, [0, segundos])));
  const chamadas = fingirWhisper(resposta('ja', 1.1, 0.95), resposta('pt', 1.1), resposta('pt', 2.1));
  for (const tomada of tomadas) await transcrever(tomada, { filme: tomadas });
  assert.deepEqual(
    chamadas().map((args) => valor(args, '-l')),
    ['auto', 'pt', 'auto'],
  );
});

test('terms that seem to be said guide a second hearing, which must be no worse', async () => {
  const dizer = (p: number, ...textos: string[]): { segmentos: Dito[][] } => ({
    segmentos: [textos.map((texto, i) => [texto, 300 * i, 300 * i + 300, { p }])],
  });
  await salvar((estado) => ensinarTermo(estado, 'Vantelo'));
  const som = await somDeFala(1, [0, 1]);
  // The first hearing has a certainty of 0.7. A guided one at 0.6 is turned down and its prompt
  // noted under `piorou`; one at 0.7 is as good and is taken. `guiado` is true in both cases, so
  // it tells that a guided hearing was made, and `promptUsado` whether it was kept.
  const casos = [
    { segunda: 0.6, promptUsado: null, piorou: 'Vantelo.' },
    { segunda: 0.7, promptUsado: 'Vantelo.', piorou: undefined },
  ];
  for (const { segunda, promptUsado, piorou } of casos) {
    const chamadas = fingirWhisper(dizer(0.7, ' o', ' ban', ' telo'), dizer(segunda, ' o', ' Vantelo'));
    const ouvida = await transcrever(som, { refazer: true, idioma: ' PT ' });
    assert.deepEqual([ouvida.guiado, ouvida.promptUsado], [true, promptUsado]);
    // The name is made of twenty hex digits, the language and the model. " PT " has become "pt" in
    // it, so different spellings of a language share one reading.
    const [nome = ''] = readdirSync(pastaDeLeituras()).filter((arquivo) =>
      /^[0-9a-f]{20}-pt-base\.json$/.test(arquivo),
    );
    const { guiada } = JSON.parse(readFileSync(join(pastaDeLeituras(), nome), 'utf8'));
    assert.deepEqual([guiada.prompt, guiada.piorou], [promptUsado, piorou]);
    // It isn't tried again.
    assert.equal((await transcrever(som, { idioma: 'pt' })).doCache, true);
    assert.deepEqual(
      chamadas().map((args) => args.includes('--prompt') && valor(args, '--prompt')),
      [false, ' Vantelo.'],
    );
  }
  // Once it is forgotten, the hearing that it guided doesn't count, except for words that were struck there.
  await salvar((estado) => esquecerTermo(estado, 'Vantelo'));
  const { guiado, doCache: guardada } = await transcrever(som, { idioma: 'pt' });
  assert.deepEqual([guiado, guardada], [false, true]);
  // Asked for a reading of two words, it finds the guided one; the plain hearing "o ban telo" has
  // three.
  assert.equal((await doCacheCom(2, som))?.texto, 'o Vantelo');
});

test('a narration of the program keeps its own words, at the times at which they are heard', async () => {
  const ouvidas: Dito[] = [
    [' Holly', 100, 400],
    [' tem', 400, 600],
    [' cão.', 600, 900],
  ];
  const chamadas = fingirWhisper({ segmentos: [ouvidas] });
  const som = await somDeFala(1, [0.1, 0.9]);
  await guardarTextoNarrado(som, 'Hollis tem muito pão.');
  await salvar((aprendido) => ensinarTermo(aprendido, 'Holly'));
  for (const doCache of [false, true]) {
    const { palavras, ...lida } = await transcrever(som);
    assert.deepEqual([lida.texto, lida.doCache], ['Hollis tem muito pão.', doCache]);
    // Three heard words carry four written ones. "cão.", from 0.6 to 0.9 s, is shared by "muito"
    // and "pão." according to their length, five characters to four: 0.6 + 0.3 × 5/9 is 0.767.
    assert.deepEqual(
      palavras.map(({ de }) => de),
      [0.1, 0.4, 0.6, 0.767],
    );
  }
  // The learned term "Holly" neither replaces "Hollis" nor brings about a second, guided hearing.
  assert.equal(chamadas().length, 1);
});

test('a whisper that knows no attention times is asked again without them', async () => {
  const som = await somDeFala(1, [0, 1]);
  const chamadas = fingirWhisper(
    { status: 1, stderr: 'error: unknown argument: --dtw' },
    { segmentos: [OLA] },
  );
  assert.equal((await transcrever(som, { modelo: 'base' })).texto, 'Olá mundo');
  const [com = [], sem = []] = chamadas();
  // The option for attention times and "-nfa" come and go together as the last three arguments.
  // The second call has to be equal to the first in all the others.
  assert.deepEqual(com.slice(-3), ['--dtw', 'base', '-nfa']);
  assert.deepEqual(sem, com.slice(0, -3));
  process.env.QB_SEM_DTW = '1';
  try {
    await transcrever(som, { refazer: true, idioma: 'pt' });
    assert.equal(chamadas()[2]?.at(-1), '-np');
  } finally {
    // The environment belongs to the whole process; left set, the variable would take the
    // attention times from later tests too.
    delete process.env.QB_SEM_DTW;
  }
});

test('a hearing that fails or is cancelled leaves nothing behind', async () => {
  const som = await somDeFala(1, [0, 1]);
  const arquivoDoModelo = fingirModelo();
  // Three ways to fail: the model doesn't load, the program ends well but writes nothing, and it
  // stops with an error. In the last case the message keeps only the line that tells the reason.
  fingirWhisper(
    { status: 3, stderr: 'error: failed to initialize whisper context' },
    { status: 0, stderr: '' },
    // Its log, in which nothing is wrong, comes before.
    { status: 1, stderr: 'whisper_init_state: dtw = 1\nmain: processing a0.wav\ndisk quota exceeded' },
  );
  const falhas = [
    new RegExp(`^o arquivo do modelo "base" \\(${arquivoDoModelo}\\) existe mas não carrega`),
    /^o whisper-cli terminou sem escrever a transcrição/,
    /^o whisper-cli falhou: disk quota exceeded$/,
  ];
  for (const message of falhas) await assert.rejects(transcrever(som), { message });
  const cancelamento = new AbortController();
  // Cancels from within the progress report, when the hearing is already under way. The promise
  // has to reject with the very reason given to `abort`.
  const aoAndar = (): void => cancelamento.abort(new Error('chega'));
  await assert.rejects(transcrever(som, { aoAndar, signal: cancelamento.signal }), { message: 'chega' });
  // The task's own process is told to end, and has no time to wait for anything.
  process.once('SIGTERM', () => assert.deepEqual(restos(), []));
  // `emit` calls the listeners directly, one after another, without ending the test's process. The
  // check above is one of them, so the temporary folder must be gone when its turn comes, which no
  // removal that has to be awaited could ensure.
  await assert.rejects(transcrever(som, { aoAndar: () => process.emit('SIGTERM') }));
  assert.deepEqual([restos(), await existeNoCache(som)], [[], false]);
});

test('what can be refused is refused before anything is touched', async () => {
  const chamadas = fingirWhisper({ segmentos: [OLA] });
  const mudo = join(pastaDeTeste(), 'mudo.txt');
  writeFileSync(mudo, 'x');
  const som = await somDeFala(1, [0, 1]);
  // With the model gone, every case would end in the last refusal if that came first. The other
  // messages therefore show that language, model name, file and sound track are looked at before
  // the model's presence.
  rmSync(fingirModelo());
  const casos: [arquivo: string, opcoes: object, message: RegExp][] = [
    [
      som,
      { idioma: 'tupi' },
      /^idioma "tupi" não existe para o Whisper .* en zh de .* jw su\. Nada foi alterado\.$/,
    ],
    [som, { modelo: 'tiny' }, /^modelo de transcrição desconhecido: "tiny"/],
    ['/nada.mp4', {}, /^arquivo não existe$/],
    [mudo, {}, /^este arquivo não tem faixa de áudio — a transcrição ouve a FALA: /],
    [som, {}, /^O modelo de transcrição "small"/],
  ];
  for (const [arquivo, opcoes, message] of casos)
    await assert.rejects(transcrever(arquivo, opcoes), { message });
  await assert.rejects(transcrever(som), FaltaInstalar);
  assert.deepEqual([existsSync(pastaDeLeituras()), chamadas()], [false, []]);
  assert.deepEqual(
    [normalizarIdioma(), normalizarIdioma(' AUTO '), normalizarIdioma('Pt ')],
    ['auto', 'auto', 'pt'],
  );
  // This object can't be turned into text in the usual way, as its `toString` is no function. The
  // refusal has to show it as JSON instead of failing with another error.
  assert.throws(() => normalizarIdioma({ toString: 1 }), /^Error: idioma "\{"toString":1\}" não existe/);
});

test('what was heard once serves every copy, with the corrections of today', async () => {
  const chamadas = fingirWhisper({ segmentos: [OLA] });
  const som = await somDeFala(1, [0, 1]);
  await transcrever(som, { idioma: 'pt', semAprendizado: true });
  // In the statistics counts what the person asks for, not what a search listens to.
  assert.equal(carregar().confianca.amostras, 0);
  const nome = `${await hashDoConteudo(som)}-pt-base.json`;
  const guardada = join(pastaDeLeituras(), nome);
  // People have readings of the format before, and hearing a long film again takes minutes.
  writeFileSync(guardada, readFileSync(guardada, 'utf8').replace(/"v":\d+/, '"v":4'));
  const copia = join(pastaDeTeste(), 'cópia.wav');
  copyFileSync(som, copia);
  await salvar((estado) => ensinarCorrecao(estado, 'mundo', 'Raimundo'));
  // The copy is found by its content, so the result names the file that was heard first. Language
  // and model of the request don't keep a reading in "pt" by "base" from being served. The
  // correction was taught after the hearing and is applied while reading.
  const lida = await doCache(copia, { idioma: 'en', modelo: 'medium' });
  assert.deepEqual(
    [lida?.arquivo, lida?.idioma, lida?.modelo, lida?.texto, lida?.trocas],
    [som, 'pt', 'base', 'Olá Raimundo', [{ de: 'mundo', para: 'Raimundo', nota: 1 }]],
  );
  assert.equal(chamadas().length, 1);
  // Whoever has the file heard gets the better times of today.
  assert.equal((await transcrever(copia, { idioma: 'pt' })).doCache, false);
  assert.equal((await transcrever(copia, { idioma: 'pt' })).doCache, true);

  // A format that is too old, one without words, and JSON that breaks off. Each counts as no
  // reading at all, and neither function throws.
  for (const estragada of ['{"v":3,"cru":{"palavras":[]}}', '{"v":4,"cru":{}}', '{"v":4,']) {
    writeFileSync(guardada, estragada);
    assert.deepEqual([await doCache(som), await existeNoCache(som)], [null, false]);
  }
});

test("a talk keeps the language that the person has named, also when it is heard again for the person's words", async () => {
  // Three words of 1.9 s over six seconds, all with the certainty `p`. At 0.6 the "la" of the open
  // hearing is much weaker than the 0.9 in "pt".
  const dita = (idioma: string, p: number) => ({
    idioma,
    segmentos: [
      ['Olá', 'mundo', 'todo'].map((texto, i): Dito => [` ${texto}`, 2000 * i, 2000 * i + 1900, { p }]),
    ],
  });
  const chamadas = fingirWhisper(dita('pt', 0.9), dita('la', 0.6), dita('pt', 0.9));
  const som = await somDeFala(7, [0, 7]);
  await transcrever(som, { idioma: 'pt' });
  assert.equal((await transcrever(som)).idioma, 'pt');
  await salvar((estado) => ensinarTermo(estado, 'Olamundo'));
  for (const doCache of [false, true]) {
    const ouvida = await transcrever(som);
    assert.deepEqual([ouvida.idioma, ouvida.guiado, ouvida.doCache], ['pt', true, doCache]);
  }
  // Only one of the four calls leaves the language open, and its answer doesn't decide. The guided
  // hearing is asked for in "pt", and the second round of the loop adds no call, since that
  // hearing was stored.
  assert.deepEqual(
    chamadas().map((args) => valor(args, '-l')),
    ['pt', 'auto', 'pt', 'pt'],
  );
});

test('the language that the person has named goes before a wrong guess, and older words are still found', async () => {
  // Two makers of words that differ only in certainty: 0.6 for the wrong guess and 0.9 for the
  // hearing in the named language. Each word lasts 900 ms.
  const [chute, certa] = [0.6, 0.9].map(
    (p) =>
      (texto: string, de: number): Dito => [texto, de, de + 900, { p }],
  );
  const chamadas = fingirWhisper(
    {
      idioma: 'gl',
      segmentos: [[chute!(' Ola', 0), chute!(' mun', 1000), chute!(' do', 2000), chute!(' tal', 5500)]],
    },
    { idioma: 'pt', segmentos: [[certa!(' Olá', 0), certa!(' mundo', 1000), certa!(' todo', 5500)]] },
  );
  const som = await somDeFala(7, [0, 7]);
  assert.equal((await transcrever(som)).idioma, 'gl');
  await transcrever(som, { idioma: 'pt' });
  const lidas = [await doCache(som), await transcrever(som)];
  assert.deepEqual(
    lidas.map((lida) => lida?.idioma),
    ['pt', 'pt'],
  );
  assert.equal(chamadas().length, 2);

  await salvar((estado) => ensinarCorrecao(estado, 'olá mundo', 'Olamundo'));
  const textos = [await doCache(som), ...(await Promise.all([3, 4, 5].map((n) => doCacheCom(n, som))))];
  assert.deepEqual(
    textos.map((lida) => lida?.texto),
    ['Olamundo todo', 'Olá mundo todo', 'Ola mun do tal', undefined],
  );
});

test('without a model, a reading serves who asks for its own language and model, or for any', async () => {
  fingirWhisper({ idioma: 'pt', segmentos: [OLA] });
  const som = await somDeFala(1, [0, 1]);
  await transcrever(som);
  const guardada = join(pastaDeLeituras(), `${await hashDoConteudo(som)}-auto-base.json`);
  // Marked as the format before, which would be heard again if a model were there. Without one,
  // the old reading is better than a refusal.
  writeFileSync(guardada, readFileSync(guardada, 'utf8').replace(/"v":\d+/, '"v":4'));
  rmSync(fingirModelo());
  const servidos = [
    {},
    { modelo: 'rapido' },
    { idioma: 'pt', modelo: 'auto' },
    { idioma: 'PT', modelo: 'base' },
  ];
  for (const pedido of servidos) assert.equal((await transcrever(som, pedido)).doCache, true);
  // `falta` is the model that the message tells to install. A request without a model names
  // "small", and "rapido" means "base". The last one is refused although a reading would suit it,
  // because `refazer` wants a new hearing.
  const recusados: [pedido: object, falta: string][] = [
    [{ modelo: 'medium' }, 'medium'],
    [{ idioma: 'pt', modelo: 'small' }, 'small'],
    [{ idioma: 'en', modelo: 'base' }, 'base'],
    [{ idioma: 'en' }, 'small'],
    [{ refazer: true, modelo: 'rapido' }, 'base'],
  ];
  for (const [pedido, falta] of recusados)
    await assert.rejects(transcrever(som, pedido), (erro: Error) => {
      // The callback checks both class and text, and has to return true, or `rejects` would count
      // the error as a wrong one.
      assert.ok(erro instanceof FaltaInstalar);
      assert.match(erro.message, new RegExp(`^O modelo de transcrição "${falta}" .*\\nPara baixar`));
      return true;
    });
});

test('two who ask for the same file at once have it heard once', async () => {
  const chamadas = fingirWhisper({ segmentos: [OLA] });
  const som = await somDeFala(1, [0, 1]);
  const ouvidas = await Promise.all([transcrever(som), transcrever(som)]);
  // Which of the two does the hearing isn't settled, so the flags are sorted before they are
  // compared. The other one waits for it and gets the stored reading.
  assert.deepEqual([ouvidas.map(({ doCache }) => doCache).sort(), chamadas().length], [[false, true], 1]);
  // What is said before belongs to the reading.
  await transcrever(som, { prompt: 'cortar, apagar', refazer: true });
  assert.equal(valor(chamadas()[1], '--prompt'), ' cortar, apagar');
  // The prompt is part of the file's name, as eight hex digits after "-p". The reading made with
  // it thus lies beside the one without and doesn't replace it.
  assert.equal(
    readdirSync(pastaDeLeituras()).filter((nome) => /-auto-base-p[0-9a-f]{8}\.json$/.test(nome)).length,
    1,
  );
});
