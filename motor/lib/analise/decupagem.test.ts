/*
 * Runs the planner on hand-timed words and checks what it proposes, what it protects and what
 * remains after approval. `dizer` turns a phrase and a start second into timed words, which
 * `planoDeCortes` reads along with stretches of sound, parts or a language. `protecaoEm` and
 * `trechosAprovados` are also called directly, so their rules are checked apart from the planner.
 * Each test builds its own data, and the order of the tests doesn't matter.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { dizer } from '../../../testes/palavras.ts';
import { planoDeCortes, protecaoEm, trechosAprovados } from './decupagem.ts';

test('a plan numbers what may go, and counts overlaps once', () => {
  const palavras = [
    ...dizer('Eu vou', 1),
    ...dizer('eu vou, sim.', 3),
    ...dizer('Não sei...', 4.5),
    ...dizer('Não sei dizer.', 5.5),
    ...dizer('Hum,', 7.2, 0.12),
  ];
  // The first pause begins before the trim, and "Eu" lies in it.
  const trechos = [
    { inicio: 1.4, fim: 2 },
    { inicio: 3, fim: 9.96 },
  ];
  const pausa = { tipo: 'pausa', evidencia: null };
  // `ate: 99` is clamped to the 10 s of the file. The silence from 9.96 to 10 lasts 0.04 s, under
  // the shortest pause, and gives no item. p1 and p3 overlap p2, so together they remove 1 to 3
  // once: 2 + 1 + 0.16 = 3.16.
  assert.deepEqual(planoDeCortes({ palavras, trechos, duracao: 10, de: 1, ate: 99 }), {
    itens: [
      { ...pausa, id: 'p1', de: 1, ate: 1.4, duracao: 0.4, motivo: 'pausa de 0.4 s' },
      {
        tipo: 'falso-comeco',
        id: 'p2',
        de: 1,
        ate: 2.97,
        duracao: 1.97,
        evidencia: 'Eu vou',
        motivo: 'a frase recomeça em 3.0 s — fica a versão completa',
      },
      { ...pausa, id: 'p3', de: 2, ate: 3, duracao: 1, motivo: 'pausa de 1.0 s' },
      {
        tipo: 'falso-comeco',
        id: 'p4',
        de: 4.47,
        ate: 5.47,
        duracao: 1,
        evidencia: 'Não sei...',
        motivo: 'a frase recomeça em 5.5 s — fica a versão completa',
      },
      {
        tipo: 'muleta',
        id: 'p5',
        de: 7.18,
        ate: 7.34,
        duracao: 0.16,
        evidencia: 'Hum,',
        motivo: 'som sem palavra',
      },
    ],
    bloqueados: [],
    antes: 9,
    removido: 3.16,
    depois: 5.84,
  });
});

// The item runs from 0.97 to 3.97 across the gap between the first two parts, but only played time
// counts as removed: 1.63 s up to 2.6, and 0.07 s from 3.9.
test('a false start goes on over a pause that was cut out, and stays where its repetition was', () => {
  const palavras = [...dizer('Hoje eu vou', 1), ...dizer('Hoje eu vou plantar.', 4), ...dizer('Tchau.', 8)];
  const partes = [
    { de: 0.9, ate: 2.6 },
    { de: 3.9, ate: 6 },
    { de: 7.9, ate: 9 },
  ];
  const planoDe = (...quais: number[]) =>
    planoDeCortes({ palavras, duracao: 9, partes: quais.map((i) => partes[i]!) });
  const { itens, antes, removido } = planoDe(0, 1, 2);
  assert.deepEqual(
    itens.map(({ evidencia, de, ate }) => [evidencia, de, ate]),
    [['Hoje eu vou', 0.97, 3.97]],
  );
  assert.deepEqual([antes, removido], [4.9, 1.7]);
  // Without the middle part the repetition is no longer played. Its words are dropped before
  // phrases are compared, so the first saying is the only one left and has to stay.
  assert.deepEqual(planoDe(0, 2).itens, []);
});

// The whole first phrase doesn't match the next one, but its four words behind the comma do. The
// cut therefore starts 0.03 s before "o", at 1.47, and "Hoje tem pão," stays.
test('a sentence that was begun behind a comma, and then again, goes without the one before it', () => {
  const palavras = [
    ...dizer('Hoje tem pão, o segredo do pão.', 0),
    ...dizer('O segredo do pão é a calma.', 4),
  ];
  const { itens } = planoDeCortes({ palavras, duracao: 8 });
  assert.deepEqual(
    itens.map(({ evidencia, de, ate }) => [evidencia, de, ate]),
    [['o segredo do pão.', 1.47, 3.97]],
  );
});

test('what only looks like a fault of speech is left alone, and no word blocks a pause', () => {
  // Each case misses one condition: a repeated phrase needs two words, or three behind a comma,
  // and all of them must return in the same order. A filler must last 0.12 s and be in the
  // language's list, and its middle must lie inside the trim, here before 5.
  const casos = {
    'one word said again': dizer('Olha. Olha isso.', 0),
    'another phrase': dizer('Eu vou. Eu fui lá.', 0),
    'the longer phrase first': dizer('Eu vou lá. Eu vou.', 0),
    'two words behind a comma': dizer('Olha, meu pão. Meu pão é bom.', 0),
    'a short filler': dizer('hum', 0, 0.1),
    'words that fill': dizer('tipo né', 0),
    'a filler after the trim': dizer('hum', 4.8),
  };
  for (const [nome, palavras] of Object.entries(casos)) {
    const { itens, bloqueados } = planoDeCortes({ palavras, duracao: 9, ate: 5 });
    assert.deepEqual([itens, bloqueados], [[], []], nome);
  }
  // The protected "não" lies in the silence from 1 to 2, yet the pause is still offered:
  // protection is looked up for filler sounds alone.
  const plano = planoDeCortes({ palavras: dizer('não', 1), trechos: [{ inicio: 0, fim: 1 }], duracao: 2 });
  assert.deepEqual([plano.itens.length, plano.bloqueados], [1, []]);
});

test('the words that carry the meaning are protected, a capital only inside a phrase', () => {
  // "Então", "Ana" and "Bia" open phrases, "Bia" by the pause before it rather than by a full
  // stop, so their capitals prove nothing. "E" is a single letter, too short for a name.
  const palavras = [...dizer('Então Érica E um só R$ 50% três grátis amanhã. Ana', 0), ...dizer('Bia', 5.95)];
  assert.deepEqual(
    protecaoEm(palavras, 0, 9).map(({ palavra, motivo }) => `${palavra} ${motivo}`),
    [
      ...['Érica nome próprio', 'só condição', 'R$ número ou preço', '50% número ou preço'],
      ...['três número', 'grátis preço', 'amanhã. prazo'],
    ],
  );
});

test('the approved items go, with the crumbs between them, and nothing outside the trim comes back', () => {
  const itens = [
    { id: 'p1', de: 0, ate: 2 },
    { id: 'p2', de: 2.15, ate: 4 },
    { id: 'p3', de: 3, ate: 3.5 },
    { id: 'p4', de: 8.5, ate: 9 },
  ];
  const ficam = (...ids: string[]) =>
    trechosAprovados({ itens }, ids, { de: 1, ate: 8, duracao: 10 }).map(
      ({ inicio, fim }) => `${inicio}-${fim}`,
    );
  assert.deepEqual(ficam(), ['1-8']);
  assert.deepEqual(ficam('p3'), ['1-3', '3.5-8']);
  // The order of the ids is irrelevant. The 0.15 s left between p1 and p2 is too short to keep, p3
  // lies inside p2 and must not move the end back to 3.5, and p4 lies beyond the trim.
  assert.deepEqual(ficam('p4', 'p3', 'p2', 'p1'), ['4-8']);
});

test('each language has its sounds without a word, its protected words, and names only where a capital tells them', () => {
  // `sai` is the text of the first item and `protegida` the first protected word, null where there
  // is none. A false start may contain a protected word and still go, as "Das ist nicht." does.
  // Dutch has no lists, so nothing is protected, but repetition needs no list and is still found.
  const casos: [idioma: string, fala: string, sai: string | null, protegida: string | null][] = [
    ['de', 'Wir fahren nach Berlin. Wir fahren nach Berlin zurück.', 'Wir fahren nach Berlin.', null],
    ['de', 'Das ist nicht. Das ist nicht gut.', 'Das ist nicht.', 'nicht.'],
    ['de', 'Ähm,', 'Ähm,', null],
    ['en', "Now I'm here. Now I'm here again.", "Now I'm here.", null],
    ['en', 'Ask John. Ask John again.', 'Ask John.', 'John.'],
    ['en', "I don't. I don't know.", "I don't.", "don't."],
    ['fr', 'Euh…', 'Euh…', null],
    ['ja', 'えーと、', 'えーと、', null],
    ['zh', '嗯，', '嗯，', null],
    ['ko', '안 가요. 안 가요 오늘.', '안 가요.', '안'],
    ['nl', 'Dat is niet. Dat is niet goed.', 'Dat is niet.', null],
  ];
  for (const [idioma, fala, sai, protegida] of casos) {
    const palavras = dizer(fala, 0);
    const { itens } = planoDeCortes({ palavras, idioma, duracao: 9 });
    const visto = [itens[0]?.evidencia ?? null, protecaoEm(palavras, 0, 9, idioma)[0]?.palavra ?? null];
    assert.deepEqual(visto, [sai, protegida], `${idioma}: ${fala}`);
  }
});
