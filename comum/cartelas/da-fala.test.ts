/*
 * Turns short strings into timed words, gathers them into cards by line or by a few words at a
 * time, and compares the cards' texts in order. What differs between cases is the length of words,
 * the pauses and the punctuation. Ends and pace are checked last, on cards of their own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CartelaDeFala } from '../api.ts';
import type { PalavraCronometrada } from '../projeto/tipos.ts';
import { emBloco, porPalavra } from './da-fala.ts';

test('words are gathered as far as card, pause and sentence allow', () => {
  // Each word takes 0.4 s; a number is a pause of so many tenths before the next one.
  const ditas = (texto: string): PalavraCronometrada[] => {
    let agora = 0;
    return texto.split(' ').flatMap((parte) => {
      if (Number(parte)) agora += Number(parte) / 10;
      if (Number(parte)) return [];
      agora += 0.4;
      return [{ texto: parte, de: agora - 0.4, ate: agora }];
    });
  };
  const linhas = (cartelas: CartelaDeFala[]) => cartelas.map(({ texto }) => texto);
  const emLinhas: [string, string[]][] = [
    ['a 6 b 7 c', ['a b', 'c']],
    ['Oi. Tudo bem? Sim', ['Oi.', 'Tudo bem?', 'Sim']],
    ['doze letras, e mais dezessete letras', ['doze letras, e mais', 'dezessete letras']],
    [`a b ${'c'.repeat(20)} ${'d'.repeat(15)}`, [`a b ${'c'.repeat(20)}`, 'd'.repeat(15)]],
    [`a ${'b'.repeat(31)} c`, ['a', 'b'.repeat(31), 'c']],
  ];
  // In the third case `dezessete` still fits the first line, with 29 of 30 characters, but
  // `letras` would then be left alone, so both make the last card.
  for (const [texto, esperadas] of emLinhas) assert.deepEqual(linhas(emBloco(ditas(texto), {})), esperadas);
  const aosPoucos: [texto: string, palavras: number, string[]][] = [
    ['a b c 15 d 16 e f', 2, ['A B', 'C D', 'E F']],
    ['quanto vale?" 9 Sete horas. Pense', 4, ['QUANTO VALE?"', 'SETE HORAS.', 'PENSE']],
    ['é o Dr. Zé', 4, ['É O DR. ZÉ']],
    ['a b c d. e f g h i', 3, ['A B', 'C D.', 'E F G', 'H I']],
    ['a b c', 2, ['A B', 'C']],
  ];
  for (const [texto, palavras, esperadas] of aosPoucos)
    assert.deepEqual(linhas(porPalavra(ditas(texto), { palavras }, 9)), esperadas);

  // The file ends sooner than the last words would leave.
  const aosPares = porPalavra(ditas('a b c 15 d 16 e f'), { palavras: 2 }, 5.6);
  // The second card's words end at 3.1, and 0.25 s more make 3.35. The third's end at 5.5 and
  // would stay until 5.75, past the file's 5.6.
  assert.deepEqual([aosPares[1]?.fim, aosPares[2]?.fim], [3.35, 5.6]);
  assert.deepEqual(
    [1, 3].map((palavras) => porPalavra(ditas('a'), { palavras }, 6)[0]?.ritmo),
    ['rajada', undefined],
  );
});
