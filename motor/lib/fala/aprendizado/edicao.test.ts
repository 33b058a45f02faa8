/*
 * Checks what a person's caption edits teach, by looking at the learned state and at how that
 * state then corrects a sentence. States start from an empty or a saved record through
 * interpretar, are filled by edits or by direct teaching, and are read back as lexicon keys, as
 * corrections, or through corrigir. Learning, undoing and renewing all change the state in place,
 * so the order of calls within a test is part of what it checks. Tests share no state with each
 * other.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { corrigir } from './corrigir.ts';
import { aprenderDeEdicao, desaprenderEdicao } from './edicao.ts';
import { ensinarCorrecao, ensinarTermo } from './ensinar.ts';
import { type Aprendizado, interpretar } from './estado.ts';
import { renovar } from './renovar.ts';

const lida = async (estado: Aprendizado, frase: string): Promise<string> => {
  // The timings are made up: word i runs from i to i + 0.5, so the words are in order and never
  // overlap.
  const ouvidas = frase.split(' ').map((texto, i) => ({ texto, de: i, ate: i + 0.5 }));
  return (await corrigir(estado, ouvidas, 'pt')).palavras.map(({ texto }) => texto).join(' ');
};

/** Edits of captions: `[antes] depois` between what the cards on either side say. */
type Edicao = [antes: string, depois: string, deAntes?: string, deDepois?: string];

/**
 * Applies the edits in order to one empty state, so a later edit meets what earlier ones taught.
 * No separate heard text is passed, which makes each edit's own `antes` count as what was heard.
 */
const aprendido = (...edicoes: Edicao[]): Aprendizado => {
  const estado = interpretar({});
  for (const [antes, depois, deAntes = '', deDepois = ''] of edicoes)
    aprenderDeEdicao(estado, antes, depois, { antes: deAntes, depois: deDepois });
  return estado;
};

test('a name is put right wherever it is misheard, an ordinary word only between the same words', async () => {
  // An empty list of terms means that a correction may be kept, but no term. In the first case the
  // context is up to two words from each side, ANIMADA and GENTE TUDO, so "Hoje" changes there and
  // stays in "Hoje não tem tecnologia". Where `frases` is empty, the terms alone are checked.
  const casos: [edicoes: Edicao[], termos: string[], frases: { [ouvida: string]: string }][] = [
    [
      [['HOJE', 'OI,', 'ANIMADA.', 'GENTE, TUDO']],
      [],
      {
        'muito animada. Hoje gente, tudo bem': 'muito animada. Oi gente, tudo bem',
        'Hoje não tem tecnologia': 'Hoje não tem tecnologia',
      },
    ],
    [
      [['sabe porque isso importa', 'sabe por que isso importa']],
      [],
      {
        'você sabe porque isso importa': 'você sabe por que isso importa',
        'cedo porque a luz': 'cedo porque a luz',
      },
    ],
    // Captions are in capitals, which must not reach other texts.
    [[['NUBANQUE', 'NUBANK', 'NO', 'PORQUE EU']], ['Nubank'], { 'o nubanque, sim': 'o Nubank, sim' }],
    [[['FAZ UM PICS', 'FAZ UM PIX']], ['PIX'], {}],
    [[['RIODAZOSTRAS', 'RIO DAS OSTRAS']], ['Rio das Ostras'], {}],
    [[['É UM VANTELU', 'EU VANTELO']], ['Vantelo'], {}],
    // Ordinary words that were corrected along with a name are no part of it.
    [
      [['van telo custa menos', 'Vantelo vale a pena']],
      ['Vantelo'],
      { 'o van telo custa caro': 'o Vantelo custa caro' },
    ],
    [
      [['usei os supebeis e pronto', 'usei o Supabase pronto']],
      ['Supabase'],
      { 'tudo no supebeis': 'tudo no Supabase', 'tudo no Supabase': 'tudo no Supabase' },
    ],
    // Within a sentence, a capital makes an article part of the name.
    [
      [['eu comprei na de nort feice', 'eu comprei na The North Face']],
      [],
      { 'eu comprei na de nort feice': 'eu comprei na The North Face' },
    ],
    [[['cai no no benque porque', 'cai no Nubank porque']], ['Nubank'], { 'no benque': 'Nubank' }],
    // Its name is heard as a word that people say.
    [[['o covid chegou', 'o Quobrin chegou']], ['Quobrin'], { 'peguei covid ontem': 'peguei covid ontem' }],
    [[['a Taina veio', 'a Tainá veio']], ['Tainá'], { 'com Taina aqui': 'com Tainá aqui' }],
  ];
  for (const [edicoes, termos, frases] of casos) {
    const estado = aprendido(...edicoes);
    // Maps keep insertion order, so this compares the order of the terms as well as their
    // spelling.
    assert.deepEqual([...estado.lexico.keys()], termos);
    for (const [ouvida, esperada] of Object.entries(frases))
      assert.equal(await lida(estado, ouvida), esperada);
  }
});

test('an edit of case alone changes how a learned word is spelled', async () => {
  const casos: [edicao: Edicao, escrito: string][] = [
    [['no Nubank hoje', 'no NuBank hoje'], 'NuBank'],
    [['NUBANK', 'NuBank', 'NO', 'HOJE'], 'NuBank'],
    [['o Nubank, sim', 'o nubank, sim'], 'nubank'],
    // Capitals of a caption, of a sentence, or of a text that was typed anew say nothing about the name.
    [['no Nubank hoje', 'no NUBANK hoje'], 'NUBANK'],
    [['Nubank', 'NUBANK'], 'Nubank'],
    [['Nubank é bom', 'nubank é bom'], 'Nubank'],
    [['NO NUBANK HOJE', 'no nubank hoje'], 'Nubank'],
  ];
  for (const [edicao, escrito] of casos) {
    // The first edit teaches Nubank, and the second is the change of case under test.
    const estado = aprendido(['NUBANQUE', 'NUBANK', 'NO', 'HOJE'], edicao);
    assert.deepEqual([...estado.lexico.keys()], [escrito], edicao.join());
    // The misheard form was taught before the respelling, so the new spelling has to reach what
    // was already learned.
    assert.equal(await lida(estado, 'eu uso o nubanque hoje'), `eu uso o ${escrito} hoje`);
    const [antes, depois, deAntes = '', deDepois = ''] = edicao;
    // Undoing needs the same neighbours as learning: the context of a lesson, and whether the
    // whole caption is in capitals, are worked out from them again.
    desaprenderEdicao(estado, antes, depois, { antes: deAntes, depois: deDepois });
    assert.deepEqual([...estado.lexico.keys()], ['Nubank'], edicao.join());
  }
});

test('a slip that is put right at once, or an edit that is undone, leaves nothing behind', async () => {
  // The second edit starts from SUPABSE and doesn't say that SUPEBEIS was heard first. The state
  // itself has to link the two, so that "supebeis" leads straight to Supabase.
  const deslize = aprendido(['SUPEBEIS', 'SUPABSE'], ['SUPABSE', 'SUPABASE']);
  assert.deepEqual([...deslize.lexico.keys()], ['Supabase']);
  // Another person's name was meant, and is no slip.
  const nomes = aprendido(['FERNANDO', 'FERNANDA', 'A', 'VEIO'], ['FERNANDA', 'FERNANDO', 'O', 'SAIU']);
  assert.equal(await lida(nomes, 'Fernando e Fernanda'), 'Fernando e Fernanda');
  assert.equal(await lida(deslize, 'no supebeis'), 'no Supabase');
  // Undone newest first: this brings the slip back as the learned term, and the next undo removes
  // that too.
  desaprenderEdicao(deslize, 'SUPABSE', 'SUPABASE');
  assert.deepEqual([...deslize.lexico.keys()], ['Supabse']);
  desaprenderEdicao(deslize, 'SUPEBEIS', 'SUPABSE');

  // Half of a name is a word that may have been meant. Known is what was heard before both.
  const longe = aprendido(['O SUPERBEIJO', 'O SUPER']);
  // Given the text heard before both edits, learning first takes back SUPERBEIJO to SUPER, then
  // learns SUPERBEIJO to SUPABASE. One correction remains, not a chain of two.
  aprenderDeEdicao(longe, 'O SUPER', 'O SUPABASE', undefined, 'O SUPERBEIJO');
  assert.deepEqual(
    Array.from(longe.correcoes.values(), ({ ouvido, correto }) => [ouvido, correto]),
    [['superbeijo', 'Supabase']],
  );
  // The heard text is passed again, so that this undo relearns SUPERBEIJO to SUPER, which the
  // following one then takes back.
  desaprenderEdicao(longe, 'O SUPER', 'O SUPABASE', undefined, 'O SUPERBEIJO');
  desaprenderEdicao(longe, 'O SUPERBEIJO', 'O SUPER');

  const emVolta = { antes: 'eu', depois: 'gente' };
  const desfeita = aprendido(['HOJE', 'OI', 'eu', 'gente']);
  // Makes sure that there is something to undo; otherwise the check for emptiness below would
  // prove nothing.
  assert.equal(desfeita.correcoes.size, 1);
  desaprenderEdicao(desfeita, 'HOJE', 'OI', emVolta);
  // The person types the old word back.
  const digitada = aprendido(['NUBANQUE', 'NUBANK'], ['NUBANK', 'NUBANQUE']);
  // The history must be empty too, not just the terms and corrections.
  for (const { lexico, correcoes, historico } of [deslize, longe, desfeita, digitada])
    assert.deepEqual([lexico.size, correcoes.size, historico], [0, 0, []]);

  // Taught twice, it stays once.
  const duas = aprendido(['nubanque', 'Nubank'], ['nubanque', 'Nubank']);
  desaprenderEdicao(duas, 'nubanque', 'Nubank');
  // One undo lowers both counts from 2 to 1. The correction has no words around it, so its key is
  // the sound of the heard form alone.
  assert.deepEqual([duas.lexico.get('Nubank')?.contagem, duas.correcoes.get('NOBANKE')?.contagem], [1, 1]);
});

test('what earlier versions learned becomes what the same edits would teach now', async () => {
  // Variants are a plain object here, as in the saved file; interpretar turns them into a map.
  const item = (variantes: object) => ({ contagem: 1, quando: 5, variantes });
  const troca = (ouvido: string, correto: string, contexto: string | null = null) => ({
    ouvido,
    correto,
    contexto,
    contagem: 1,
    quando: 5,
  });
  const estado = interpretar({
    lexico: {
      'por que': item({ porque: 1 }),
      'o Supabase': item({ 'os supebeis e': 1 }),
      NUBANK: item({ NUBANQUE: 1 }),
      '$1,500': item({ '$15,000': 1 }),
      "KELTO'S": item({ "KELTTO'S": 1 }),
      // Taught by hand.
      Carro: item({}),
    },
    correcoes: {
      a: troca('porque', 'por que', 'sabe isso importa'),
      b: troca('os supebeis e', 'o Supabase', 'tudo no agora'),
      c: troca('HOJE', 'OI'),
      d: troca('NUBANQUE', 'NUBANK'),
      e: troca('$15,000', '$1,500'),
      f: troca("KELTTO'S", "KELTO'S"),
    },
  });
  renovar(estado);
  // A map turns into "{}" in JSON, so its entries are spread into an array first.
  const agora = JSON.stringify([...estado.correcoes]);
  // Carro has no variants and no correction leading to it, yet stays. "por que" and "$1,500" are
  // no longer terms, and KELTO'S loses its possessive.
  assert.deepEqual([...estado.lexico.keys()], ['Carro', 'Supabase', 'Nubank', 'Kelto']);
  assert.equal(await lida(estado, "Keltto's plan is $15,000"), "Kelto's plan is $15,000");
  // Neither the saved HOJE to OI, which had no context, nor "porque" outside its context may
  // change this sentence.
  assert.equal(await lida(estado, 'hoje no supebeis porque sim'), 'hoje no Supabase porque sim');
  assert.equal(await lida(estado, 'você sabe porque isso importa'), 'você sabe por que isso importa');
  // Renewing a second time must change nothing in the corrections.
  assert.equal(JSON.stringify([...renovar(estado).correcoes]), agora);

  const ensinado = interpretar({});
  // Teaching a correction directly also adds its right form as a term, which is why Raimundo comes
  // first in the lexicon.
  ensinarCorrecao(ensinado, 'mundo', 'Raimundo');
  ensinarTermo(ensinado, 'Porque', 'por quê');
  renovar(ensinado);
  assert.deepEqual([...ensinado.lexico.keys()], ['Raimundo', 'Porque']);
  // "mundo" is an ordinary word, but a correction taught by hand without a context holds in any
  // sentence, even after renewal.
  assert.equal(await lida(ensinado, 'o mundo gira'), 'o Raimundo gira');
});
