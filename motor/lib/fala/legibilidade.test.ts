/*
 * Checks how cards are measured against the reading limits and how `ajustar` mends those that
 * break them: by giving time, joining or splitting. Most cards are made of filler text of an exact
 * length, written in a short notation of characters, start and end, and the result is turned back
 * into that notation to be compared as one string. Where words carry times, the tests also follow
 * those, since they count from the start of a card that may move.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ajustar, type Legivel, linhasPorCaracteres, medir, resumirAjuste } from './legibilidade.ts';

/** A text of this many characters, in words of four. */
const letras = (quantas: number): string => `${'abcd '.repeat(quantas / 5 + 1).slice(0, quantas - 1)}e`;
/**
 * The text ends in a letter and never in a blank, so its length survives trimming and the expected
 * rates stay exact.
 */
const cartela = (quantas: number, inicio: number, fim: number): Legivel => ({
  texto: letras(quantas),
  inicio,
  fim,
});

/** A list of cards as "15 de 0 a 0.5, …": characters, start and end. */
function cartelas(lista: string): Legivel[] {
  // "15 de 0 a 0.5" splits into five parts. "de" and "a" become NaN, and the holes in the pattern
  // skip them.
  return lista.split(', ').map((item) => {
    const [quantas, , inicio, , fim] = item.split(' ').map(Number);
    return cartela(quantas!, inicio!, fim!);
  });
}
function lista(cartelas: readonly Legivel[]): string {
  return cartelas.map(({ texto, inicio, fim }) => `${texto.length} de ${inicio} a ${fim}`).join(', ');
}

test('a card is measured against every limit, in a fixed order', () => {
  // Ten characters in 0.4 s are both too fast and too short, yet the same card as "rajada" passes;
  // only the upper limit of 7 s still holds for it. The 129 characters are 26 words, of which
  // eight fit in 42 columns, hence four lines. A single word of 43 can't be broken, so its line is
  // reported instead.
  const casos: [Legivel, string[]][] = [
    [cartela(20, 0, 1), []],
    [cartela(21, 0, 1), ['cps 21.0 > 20']],
    [cartela(10, 1, 1.4), ['cps 25.0 > 20', 'curta 0.40s < 1s']],
    [{ ...cartela(10, 0, 0.4), ritmo: 'rajada' }, []],
    [{ ...cartela(10, 0, 8), ritmo: 'rajada' }, ['longa 8.00s > 7s']],
    [cartela(129, 0, 7), ['4 linhas > 2']],
    [{ texto: 'x'.repeat(43), inicio: 0, fim: 5 }, ['linha de 43 > 42 colunas']],
    [{ texto: 'um\ndois\r\ntrês', inicio: 0, fim: 2 }, ['3 linhas > 2']],
  ];
  for (const [lida, violacoes] of casos) assert.deepEqual(medir(lida).violacoes, violacoes);

  const { violacoes, ...medida } = medir(
    { texto: ' bom \n dia ', inicio: 1, fim: 3 },
    { limites: { linhas: 1 }, linhasTela: (palavras) => palavras.length },
  );
  assert.deepEqual(medida, { chars: 7, dur: 2, cps: 3.5, linhas: 2, maiorLinha: 3, linhasTela: 2 });
  assert.deepEqual(violacoes, ['2 linhas > 1', '2 linhas na tela > 1']);
  // A card without duration counts as infinitely fast.
  assert.equal(medir(cartela(5, 2, 2)).cps, Number.POSITIVE_INFINITY);
  // Empty lines vanish, and a word longer than the width keeps a line to itself.
  assert.deepEqual(linhasPorCaracteres('ab cd ef\n\nabcdefg h', 5), ['ab cd', 'ef', 'abcdefg', 'h']);
});

test('a card that passes too quickly gets time from where there is some', async () => {
  // At 20 characters per second, 30 need 1.5 s. In the second case 0.5 s is missing: 0.4 comes
  // from the pause before and 0.1 from the next card. In the third, the last card has exactly its
  // 1.5 s and nothing to give, so the first gives 0.3. In the last, the file's end is rounded down
  // to 6.88 and the start moves back to make one second; that single card counts as two
  // extensions.
  const casos: [nome: string, antes: string, depois: string, estendidas: number][] = [
    ['the pause after it', '15 de 0 a 0.5, 15 de 3 a 4', '15 de 0 a 1, 15 de 3 a 4', 1],
    [
      'the pause before it, and a little of the next card',
      '30 de 0 a 1.6, 30 de 2.1 a 3.1, 10 de 3.1 a 5',
      '30 de 0 a 1.6, 30 de 1.7 a 3.2, 10 de 3.2 a 5',
      1,
    ],
    [
      'a little of the card before it',
      '30 de 0 a 2, 30 de 2 a 3.2, 30 de 3.2 a 4.7',
      '30 de 0 a 1.7, 30 de 1.7 a 3.2, 30 de 3.2 a 4.7',
      1,
    ],
    ['the end of the file, and the time before it', '15 de 6 a 6.5', '15 de 5.88 a 6.88', 2],
  ];
  for (const [nome, antes, depois, estendidas] of casos) {
    const ajuste = await ajustar(cartelas(antes), { limiteFim: 6.889 });
    assert.equal(lista(ajuste.cartelas), depois, nome);
    assert.deepEqual([ajuste.estendidas, ajuste.unidas, ajuste.divididas], [estendidas, 0, 0], nome);
    assert.deepEqual(ajuste.restantes, []);
  }
});

test('words stay where they were said when their card moves', async () => {
  // A start that moves from 2.1 to 1.7 adds 0.4 to each word time of that card. The next card
  // starts 0.1 later, so its first word, at 0 to 0.2, is cut to 0 to 0.1 rather than beginning
  // before its card.
  const casos: [antes: string, palavras: string[]][] = [
    ['30 de 0 a 1.6, 30 de 2.1 a 3.1, 10 de 3.1 a 5', ['0-0.2 1-1.2', '0.4-0.6 1.4-1.6', '0-0.1 0.1-0.3']],
    ['30 de 0 a 1.9, 30 de 1.9 a 3.1, 30 de 3.1 a 4.6', ['0-0.2 1-1.2', '0.3-0.5 1.3-1.5', '0-0.2 1-1.2']],
  ];
  for (const [antes, palavras] of casos) {
    const { cartelas: depois } = await ajustar(
      cartelas(antes).map((muda) => ({
        ...muda,
        palavras: muda.texto.split(' ').map((texto, i) => ({ texto, de: i / 5, ate: (i + 1) / 5 })),
      })),
    );
    const tempos = depois.map((cartela) =>
      [cartela.palavras[0], cartela.palavras.at(-1)].map((dita) => `${dita?.de}-${dita?.ate}`).join(' '),
    );
    assert.deepEqual(tempos, palavras);
  }
});

test('what can not be mended is reported, and nothing is lost', async () => {
  // The middle card has 1.1 s for 30 characters, but no pause touches it and both neighbours need
  // all of their 1.5 s.
  const apertadas = cartelas('30 de 0 a 1.5, 30 de 1.5 a 2.6, 30 de 2.6 a 4.1');
  const presas: Legivel[] = [
    { ...cartela(5, 5, 5.4), ritmo: 'rajada' },
    { ...cartela(20, 6, 14), ritmo: 'rajada' },
    { texto: ' ', inicio: 14, fim: 14.1 },
  ];
  const ajuste = await ajustar([...presas, ...apertadas]);
  // The cards went in out of order, and `indice` below refers to the sorted result. The short
  // "rajada" at 3 breaks no limit, so it is missing from the report.
  assert.deepEqual(ajuste.cartelas, [...apertadas, ...presas]);
  assert.deepEqual(ajuste.restantes, [
    { indice: 1, texto: letras(30), inicio: 1.5, fim: 2.6, violacoes: ['cps 27.3 > 20'] },
    { indice: 4, texto: letras(20), inicio: 6, fim: 14, violacoes: ['longa 8.00s > 7s'] },
    { indice: 5, texto: '', inicio: 14, fim: 14.1, violacoes: ['curta 0.10s < 1s'] },
  ]);
});

test('short cards of one sentence become one card, whose words stay where they were said', async () => {
  const palavra = (texto: string, de: number, ate: number) => ({ texto, de, ate });
  const ouvidas = [
    { texto: 'CONHEÇA', inicio: 1, fim: 1.5, palavras: [palavra('Conheça', 0, 0.4)], cor: '#FF0000' },
    // A taught name is one word to the ear.
    { texto: 'SÃO PAULO', inicio: 1.5, fim: 2, palavras: [palavra('São Paulo', 0, 0.5)], cor: '#FFFFFF' },
  ];
  const unidas = await ajustar(ouvidas);
  // The look comes from the first card. "São Paulo" began its own card at 1.5, which is 0.5 after
  // the joined card's start, and takes the capitals in which the card writes it.
  assert.deepEqual(unidas.cartelas, [
    {
      texto: 'CONHEÇA SÃO PAULO',
      inicio: 1,
      fim: 2,
      cor: '#FF0000',
      palavras: [palavra('CONHEÇA', 0, 0.4), palavra('SÃO PAULO', 0.5, 1)],
    },
  ]);
  assert.equal(unidas.unidas, 1);
  // Without blanks between words, only a pause leaves one.
  const seguidas = [
    { texto: '声音比', inicio: 0, fim: 0.4, palavras: [palavra('声音', 0, 0.2), palavra('比', 0.2, 0.4)] },
    { texto: '画面重要', inicio: 0.4, fim: 0.7, palavras: [palavra('画面重要', 0, 0.3)] },
    { texto: '你好', inicio: 0.9, fim: 1.2, palavras: [palavra('你好', 0, 0.3)] },
  ];
  const [juntas] = (await ajustar(seguidas)).cartelas;
  // The first two cards touch at 0.4 and join without a blank; the third starts 0.2 s after the
  // second ends.
  assert.deepEqual([juntas?.texto, juntas?.palavras?.length], ['声音比画面重要 你好', 4]);
  // A leftover at the end of a clip has only the sentence before it.
  const resto = await ajustar(cartelas('20 de 0 a 3, 5 de 3.3 a 3.8'), { limiteFim: 3.8 });
  assert.equal(lista(resto.cartelas), '26 de 0 a 3.8');
  // Neither two sentences nor both sides of a pause share a card.
  const frases = ['É bom.', 'Eu vi', 'isso'].map((texto, i) => {
    // "Eu vi" ends at 1 and "isso" starts at 1.35. That pause of 0.35 s keeps them apart, where
    // the 0.3 s above did not.
    const [inicio, dura] = [[0, 0.5, 1.35][i]!, 0.5];
    return { texto, inicio, fim: inicio + dura, palavras: [palavra(texto, 0, dura)] };
  });
  const separadas = await ajustar(frases, { limiteFim: 1.85 });
  assert.deepEqual(
    separadas.cartelas.map(({ texto }) => texto),
    ['É bom.', 'Eu vi', 'isso'],
  );
  // Edited by hand, the second card no longer says what was heard.
  const editada = await ajustar([ouvidas[0]!, { ...ouvidas[1]!, texto: 'SANTOS' }]);
  // One card whose words don't match its text is enough: the joined card gives up all word times
  // instead of mixing heard with estimated ones.
  assert.equal(editada.cartelas[0]?.palavras, null);
});

test('a card that is too long is split where its words allow it', async () => {
  const palavras = Array.from({ length: 12 }, (_, i) => ({ texto: `p${i}`, de: i, ate: i + 0.5 }));
  const texto = palavras.map((palavra) => palavra.texto).join(' ');
  const longa = { texto, inicio: 2, fim: 14, palavras };
  const { cartelas, divididas } = await ajustar([longa]);
  // From p0 to the end of p6 takes 6.5 s, and p7 would make it 7.5, over the limit of 7. The first
  // piece then lasts until p7 begins, at 9, so that the two touch.
  assert.deepEqual(
    cartelas.map((parte) => [parte.texto, parte.inicio, parte.fim, parte.palavras?.[1]]),
    [
      ['p0 p1 p2 p3 p4 p5 p6', 2, 9, { texto: 'p1', de: 1, ate: 1.5 }],
      ['p7 p8 p9 p10 p11', 9, 14, { texto: 'p8', de: 1, ate: 1.5 }],
    ],
  );
  assert.equal(divididas, 1);

  // Without times for all its words, they are shared out by length.
  const semTempos = await ajustar([{ ...longa, palavras: palavras.slice(1) }]);
  // With p0 missing, the times no longer match the text. Its 37 characters and one more share 12
  // s, and p7 comes after 21 of them: 2 + 21 × 12 / 38 is 8.63.
  assert.deepEqual(
    semTempos.cartelas.map((parte) => [parte.texto, parte.inicio, parte.fim, parte.palavras]),
    [
      ['p0 p1 p2 p3 p4 p5 p6', 2, 8.63, null],
      ['p7 p8 p9 p10 p11', 8.63, 14, null],
    ],
  );
  // Drawn larger, the same words take more lines than the screen has for them.
  const grandes = await ajustar([{ texto: 'MMMM MMMM MMMM MMMM', inicio: 0, fim: 6, tamanho: 2 }]);
  assert.equal(lista(grandes.cartelas), '9 de 0 a 3, 9 de 3 a 6');
});

test('typed text first gets the time that reading it takes', async () => {
  const digitada = { ...cartela(60, 1, 2), tamanho: 0.4 };
  const fimCom = async (limiteFim: number) =>
    lista((await ajustar([digitada], { crescer: true, limiteFim })).cartelas);
  // Sixty characters take 3 s to read, so the card grows from 2 to 4, or only as far as the limit
  // when that comes first.
  assert.equal(await fimCom(9), '60 de 1 a 4');
  assert.equal(await fimCom(3), '60 de 1 a 3');
  assert.equal(digitada.fim, 2);
});

test('one sentence tells what was done and what could not be', () => {
  const nada = { divididas: 0, estendidas: 0, unidas: 0, restantes: [] };
  const resto = { indice: 0, texto: 'rápido demais', inicio: 0, fim: 1, violacoes: ['cps 27.3 > 20', 'x'] };
  // However many cards remain, only the first is quoted, with all its violations.
  const fora =
    '1 cartela(s) seguem fora da régua porque a própria fala é mais rápida que 20 cps (cps 27.3 > 20, x em "rápido demais")';
  assert.equal(resumirAjuste(nada), undefined);
  assert.equal(
    resumirAjuste({ ...nada, divididas: 2 }),
    'legibilidade: 2 repartida(s) para caber em 20 cps, 1–7 s e 2 linhas',
  );
  assert.equal(resumirAjuste({ ...nada, restantes: [resto] }), `legibilidade: ${fora}`);
  assert.equal(
    resumirAjuste({ ...nada, estendidas: 1, unidas: 3, restantes: [resto] }),
    `legibilidade: 1 estendida(s), 3 fundida(s) para caber em 20 cps, 1–7 s e 2 linhas; ${fora}`,
  );
});
