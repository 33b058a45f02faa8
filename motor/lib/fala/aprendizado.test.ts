/*
 * Exercises what is learned from a person: the file it is kept in, corrections and terms, the
 * caption style, the certainty of recognition and the gathering of words into cards. Before each
 * test the home folder moves to a fresh place and `estado` is loaded from there. Tests that hand
 * `estado` to a function change it in memory only, while those that go through `salvar` write the
 * file and then look at it with `carregar` or `gravado`. A test of the second kind has to await
 * `salvar` before it reads.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, test } from 'node:test';
import { pastaDeTeste } from '../../../testes/midia.ts';
import { pastaDados } from '../sistema/plataforma.ts';
import {
  type Aprendizado,
  aprenderDeEdicao,
  aprenderEstilo,
  arquivoAprendizado,
  avaliarConfianca,
  carregar,
  ensinarCorrecao,
  ensinarTermo,
  esquecerTermo,
  esquecerTudo,
  estiloSugerido,
  montarCartelas,
  salvar,
} from './aprendizado.ts';

/**
 * What the file holds when nothing was learned. The comparison is strict and deep, so a field
 * added to the stored state has to be added here too.
 */
const VAZIO = {
  versao: 1,
  lexico: {},
  correcoes: {},
  estilo: { amostras: 0, palavrasPorCartela: 0, duracaoMedia: 0, posicao: {}, estilo: {}, tamanho: 0 },
  confianca: { amostras: 0, media: 0, baixas: 0 },
  historico: [],
};

/**
 * Counts up over all tests, so that no test finds the file that another one left.
 */
let casas = 0;

/** Of a person from whom nothing was learned. */
let estado: Aprendizado;

beforeEach(() => {
  // The path of the file is worked out anew at each call, so a change of the environment is enough
  // to move it. Node takes the home folder from HOME on POSIX systems and from USERPROFILE on
  // Windows. Both must be set before `carregar` runs.
  const casa = join(pastaDeTeste(), `casa${casas++}`);
  process.env.HOME = casa;
  process.env.USERPROFILE = casa;
  estado = carregar();
});

/**
 * The bare JSON, not passed through `interpretar`, which would hide what was really written.
 */
const gravado = () => JSON.parse(readFileSync(arquivoAprendizado(), 'utf8'));

test('the vocabulary is one private file, and what this version does not know in it survives', async () => {
  // A change that does nothing still writes the whole state, which creates the file.
  await salvar(() => {});
  assert.deepEqual(gravado(), VAZIO);
  // The mask drops the bits for the kind of file; what is left lets the owner alone read and
  // write.
  assert.equal(statSync(arquivoAprendizado()).mode & 0o777, 0o600);
  // `baixas` and all the other fields are absent here: they come back with their empty values,
  // while `doFuturo` is carried along untouched.
  writeFileSync(arquivoAprendizado(), '{"doFuturo": [1], "confianca": {"amostras": 2, "media": 0.5}}');
  await salvar(() => {});
  assert.deepEqual(gravado(), {
    ...VAZIO,
    doFuturo: [1],
    confianca: { amostras: 2, media: 0.5, baixas: 0 },
  });
});

test('words that name parts of every record are words like others', async () => {
  // On a plain object, setting `__proto__` would change its prototype instead of adding a key, and
  // the other two would be found without ever having been added.
  const termos = ['constructor', '__proto__', 'toString'];
  // One `salvar` for each term, so that the earlier ones pass through the file and back before the
  // next is taught.
  for (const termo of termos)
    await salvar((atual) => {
      ensinarTermo(atual, termo, 'construtor');
      aprenderEstilo(atual, [{ texto: 'a', inicio: 0, fim: 1, posicao: termo }]);
    });
  assert.deepEqual([...carregar().lexico.keys()], termos);
  assert.deepEqual(
    [...carregar().estilo.posicao],
    termos.map((termo) => [termo, 1]),
  );
  // A count of 2 shows that the entry was found again after reading; had it been lost on the way,
  // this would be 1.
  await salvar((atual) => ensinarTermo(atual, '__proto__'));
  assert.equal(carregar().lexico.get('__proto__')?.contagem, 2);
  // Null means that there was no such term, although every ordinary object inherits a property of
  // this name.
  assert.equal(await salvar((atual) => esquecerTermo(atual, 'hasOwnProperty')), null);
});

test('changes that come at the same moment all stay', async () => {
  const termos = Array.from({ length: 20 }, (_, i) => `termo ${i}`);
  // None waits for the one before. Each change must read the file only when its turn comes: two
  // that started from the same content would leave just the term of the later one.
  await Promise.all(termos.map((termo) => salvar((atual) => ensinarTermo(atual, termo))));
  assert.deepEqual([...carregar().lexico.keys()], termos);
});

test('a fault of the file never wipes the vocabulary', async (t) => {
  // Two programs may find a damaged file in the same millisecond.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  mkdirSync(pastaDados(), { recursive: true });
  const copias = () => readdirSync(pastaDados()).filter((nome) => nome.includes('.corrompido-'));
  // The first is JSON that breaks off, the second is valid JSON with a list where a record
  // belongs. Both must count as damaged.
  for (const [i, estragado] of ['{"lexico": {"Vantelo"', '{"lexico": ["Vantelo"]}'].entries()) {
    writeFileSync(arquivoAprendizado(), estragado);
    assert.equal(carregar().lexico.size, 0);
    await salvar((atual) => ensinarTermo(atual, 'Bairro'));
    assert.deepEqual(Object.keys(gravado().lexico), ['Bairro']);
    // With the clock standing still, the second copy must find a name of its own and not replace
    // the first.
    assert.equal(copias().length, i + 1);
    assert.equal(readFileSync(join(pastaDados(), copias().at(-1)!), 'utf8'), estragado);
  }
  // The link can't be made while something stands at that path.
  rmSync(arquivoAprendizado());
  // A link to itself can't be opened by anybody, not even by the administrator.
  symlinkSync(arquivoAprendizado(), arquivoAprendizado());
  // Reading alone hides the failure, but a change must report it: starting from an empty state
  // would write over terms that are merely out of reach.
  assert.equal(carregar().lexico.size, 0);
  await assert.rejects(
    salvar((atual) => ensinarTermo(atual, 'Bairro')),
    { code: 'ELOOP' },
  );
});

test('a caption corrected by hand teaches the name that was misheard', () => {
  const antes = Date.now();
  const aprendidos = aprenderDeEdicao(estado, 'mostrar o van telo hoje', 'mostrar o Vantelo hoje');
  assert.deepEqual(aprendidos, [{ de: 'van telo', para: 'Vantelo', nota: 1 }]);
  // The words around the correction, without the misheard ones.
  const contexto = 'mostrar o hoje';
  const { quando } = estado.lexico.get('Vantelo')!;
  assert.ok(quando >= antes && quando <= Date.now());
  assert.deepEqual(
    [...estado.lexico],
    [['Vantelo', { contagem: 1, variantes: new Map([['van telo', 1]]), quando }]],
  );
  // The key joins the sound of what was heard and the sound of its context: spaces and the mute h
  // are gone, so "mostrar o hoje" gives MOSTRAROOJE.
  assert.deepEqual(
    [...estado.correcoes],
    [['VANTELO|MOSTRAROOJE', { ouvido: 'van telo', correto: 'Vantelo', contexto, contagem: 1, quando }]],
  );
  assert.deepEqual(estado.historico, [
    { tipo: 'correcao', de: 'van telo', para: 'Vantelo', contexto, quando },
  ]);
});

test('only words that took the place of others are learned from', () => {
  // Eight words that each change by one letter: so long a run of replaced words teaches nothing,
  // however alike the pairs are.
  const longa = 'palavra '.repeat(8);
  const casos: [antes: string, depois: string, aprendidos: string[]][] = [
    ['a casa azul', 'a casa azul do mar', []],
    ['a casa azul do mar', 'a casa azul', []],
    ['casa azul', 'cadeira verde', []],
    ['', 'casa', []],
    ['Casa, azul', 'casa azul!', []],
    [longa, longa.replaceAll('v', 'f'), []],
    ['um barro e um carru aqui', 'um bairro e um carro aqui', ['barro → bairro', 'carru → carro']],
    ['o “van telo”, hoje', 'o “Vantelo”, hoje', ['“van telo”, → “Vantelo”,']],
    // Too long for a caption, compared in no time.
    ['barro '.repeat(60_000), 'bairro '.repeat(60_000), []],
    [`barro${'.'.repeat(300_000)}o`, 'bairro', []],
  ];
  // All cases share one state, so the checks after the loop see what they taught together.
  for (const [antes, depois, aprendidos] of casos) {
    const trocas = aprenderDeEdicao(estado, antes, depois).map(({ de, para }) => `${de} → ${para}`);
    assert.deepEqual(trocas, aprendidos, antes.slice(0, 50));
  }
  // Ordinary words are no terms.
  assert.deepEqual([...estado.lexico.keys()], ['Vantelo']);
  // Of "um barro e um carru aqui", the context keeps "um" before the word and "e um" behind it.
  assert.equal(estado.correcoes.get('BARO|OMEOM')?.contexto, 'um e um');
});

test('what cannot be a correction is passed over', () => {
  // In turn: the same word but for case, accent and signs; nothing heard; nothing but signs as the
  // correction; 61 characters on either side; and a form of mute letters, which has no sound to
  // find it by.
  const casos: [ouvido: string, correto: string][] = [
    ['Você', '"voce"!'],
    ['', 'termo'],
    ['termo', '?!'],
    ['a'.repeat(61), 'termo'],
    ['termo', 'a'.repeat(61)],
    ['hhh', 'termo'],
  ];
  for (const caso of casos) assert.equal(ensinarCorrecao(estado, ...caso), false, caso.join());
  // Without its brackets and spaces a single letter remains, too short for a term.
  ensinarTermo(estado, ' (X) ');
  assert.equal(estado.lexico.size + estado.correcoes.size + estado.historico.length, 0);
});

test('the later of two corrections of one sound counts on, and the history has an end', () => {
  // A blank context counts as none, so both corrections fall on the key VANTELO, without a second
  // part, and are counted together.
  for (const correto of ['Vantelo', 'Vantello']) ensinarCorrecao(estado, 'van telo', correto, ' ');
  const { ouvido, correto, contexto, contagem } = estado.correcoes.get('VANTELO')!;
  assert.deepEqual([ouvido, correto, contexto, contagem], ['van telo', 'Vantello', null, 2]);
  // With the two above, 202 corrections were made: the oldest two drop out, and the newest stands
  // first.
  for (let i = 0; i < 200; i++) ensinarCorrecao(estado, 'barro', `bairro ${i}`);
  assert.equal(estado.historico.length, 200);
  assert.equal(estado.historico[0]?.para, 'bairro 199');
});

test('a term is forgotten with everything that leads to it', () => {
  // Two contexts make two entries for one term; forgetting it gives their number, 2. The spelling
  // must match exactly, so "vantelo" finds nothing.
  for (const contexto of ['mostrar o', 'comprei']) ensinarCorrecao(estado, 'van telo', 'Vantelo', contexto);
  ensinarCorrecao(estado, 'barro', 'bairro');
  assert.equal(esquecerTermo(estado, 'vantelo'), null);
  assert.equal(esquecerTermo(estado, 'Vantelo'), 2);
  assert.deepEqual([...estado.lexico.keys()], ['bairro']);
  assert.deepEqual([...estado.correcoes.keys()], ['BARO']);
  assert.deepEqual(
    estado.historico.map(({ para }) => para),
    ['bairro'],
  );
  estado.confianca.amostras = 4;
  aprenderEstilo(estado, [{ texto: 'a', inicio: 0, fim: 1 }]);
  esquecerTudo(estado);
  assert.equal(estiloSugerido(estado), null);
  assert.equal(estado.lexico.size + estado.correcoes.size + estado.historico.length, 0);
  // Forgetting everything spares the figures on recognition.
  assert.equal(estado.confianca.amostras, 4);
});

test('the caption style follows the exported cards, the latest ones most', () => {
  assert.equal(estiloSugerido(estado), null);
  // An export without cards is no sample.
  aprenderEstilo(estado, []);
  assert.equal(estiloSugerido(estado), null);
  // Words and seconds are averaged over the cards: (4 + 2) / 2 and (2 + 1) / 2. The size goes a
  // quarter of the way from 0.5 to 0.9, which is 0.6. Each position occurs once, and the first one
  // wins. Both cards together are one sample.
  aprenderEstilo(estado, [
    { texto: 'um dois três quatro', inicio: 1, fim: 3, posicao: 'baixo', tamanho: 0.5, fonte: 'Inter' },
    { texto: 'um dois', inicio: 3, fim: 4, posicao: 'topo', tamanho: 0.9, estilo: 'caixa' },
  ]);
  const primeiro = {
    palavrasPorCartela: 3,
    duracaoMedia: 1.5,
    posicao: 'baixo',
    estilo: 'caixa',
    tamanho: 0.6,
    fonte: 'Inter',
    amostras: 1,
  };
  assert.deepEqual(estiloSugerido(estado), primeiro);
  // The averages move a quarter of the way to the new export: from 3 words towards 7 gives 4. A
  // start that is no number counts as 0, so the card lasts 3.5 seconds and 1.5 becomes 2. "topo"
  // now leads by two to one.
  aprenderEstilo(estado, [
    { texto: 'um dois três quatro cinco seis sete', inicio: 'x', fim: 3.5, posicao: 'topo' },
  ]);
  assert.deepEqual(estiloSugerido(estado), {
    ...primeiro,
    palavrasPorCartela: 4,
    duracaoMedia: 2,
    posicao: 'topo',
    amostras: 2,
  });
});

test('recognition is judged by how sure it was', () => {
  const tokens = (...certezas: unknown[]) => certezas.map((p) => ({ p }));
  assert.deepEqual(avaliarConfianca(estado, tokens(undefined, 0, 'x')), { media: null, veredito: null });
  assert.equal(estado.confianca.amostras, 0);
  // The 0 is left out: 3.0 over four tokens is 0.75, and one of the four lies below 0.5.
  assert.deepEqual(avaliarConfianca(estado, tokens(0.9, 0.8, 0, 0.4, 0.9)), {
    media: 0.75,
    fracas: 0.25,
    veredito: 'razoável — vale revisar os nomes próprios',
    sugereModeloMaior: false,
  });
  assert.deepEqual(avaliarConfianca(estado, tokens(0.25)), {
    media: 0.25,
    fracas: 1,
    veredito: 'baixo — áudio difícil, um modelo maior tende a mudar o resultado',
    sugereModeloMaior: true,
  });
  assert.equal(avaliarConfianca(estado, tokens(0.8)).veredito, 'bom');
  const { media, ...contadas } = estado.confianca;
  assert.deepEqual(contadas, { amostras: 3, baixas: 1 });
  // The mean of 0.75, 0.25 and 0.8, rounded because the running sum isn't exact in floating point.
  assert.equal(media.toFixed(6), '0.600000');
});

test('words are gathered into cards that end at pauses and sentences', () => {
  // Start and end of each word in turn. "cinco" and "seis" follow silences of about half a second,
  // above the 0.42 that ends a card. "sete" would stretch its card to 3.5 seconds, over the 3.2
  // allowed, but standing alone 0.1 seconds behind "seis" it is taken back, within the 0.6 granted
  // for that.
  const tempos = [0, 0.3, 0.4, 0.7, 0.8, 1.1, 1.2, 1.504, 2, 2.3, 2.8, 3, 3.1, 6.3];
  const fala = 'Um dois. Três quatro cinco seis sete'.split(' ').map((texto, i) => {
    const [de = 0, ate = 0] = tempos.slice(2 * i);
    return { texto, de, ate };
  });
  assert.deepEqual(montarCartelas(fala), [
    { texto: 'Um dois.', inicio: 0, fim: 0.7 },
    { texto: 'Três quatro', inicio: 0.8, fim: 1.5 },
    { texto: 'cinco', inicio: 2, fim: 2.3 },
    { texto: 'seis sete', inicio: 2.8, fim: 6.3 },
  ]);
  // One word on each card, unless it would stand alone for a moment.
  assert.deepEqual(
    montarCartelas(fala, { palavras: 0, duracaoMaxima: 0.3 }).map(({ texto }) => texto),
    ['Um dois.', 'Três quatro', 'cinco', 'seis', 'sete'],
  );
});
