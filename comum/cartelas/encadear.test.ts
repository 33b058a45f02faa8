/*
 * Writes captions as short strings, runs them through encadear and prints the cards back in the
 * same notation, so that a case compares two lines of text. The notation leaves out the times of
 * single words and can't express a card without any, so two further checks compare the objects.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { encadear } from './encadear.ts';

/** "A 0-1" stands from 0 to 1 s, and its words share that time. */
function cartelas(lista: string) {
  return lista.split(' | ').map((item) => {
    // The first group is greedy: only what follows the last blank is the time, and the text may
    // hold several words.
    const [, texto = '', de, ate] = /^(.*) (.*)-(.*)$/.exec(item)!;
    const [inicio, fim] = [Number(de), Number(ate)];
    const escritas = texto.split(' ');
    const cada = (fim - inicio) / escritas.length;
    return {
      texto,
      inicio,
      fim,
      palavras: escritas.map((texto, i) => ({ texto, de: i * cada, ate: (i + 1) * cada })),
    };
  });
}

const lista = (postas: ReturnType<typeof cartelas>): string =>
  postas.map(({ texto, inicio, fim }) => `${texto} ${inicio}-${fim}`).join(' | ');

test('captions follow one another without gaps, and none only flashes by', () => {
  // In "a fast voice" the first two cards join to 0-0.2, F goes over to the lone G at 0.167,
  // rounded to 0.17, and the five words left are parted three and two, since no card came with
  // more than three.
  const casos: [nome: string, antes: string, depois: string][] = [
    ['a pause that was cut', 'UM 0-1 | DOIS 1.3-2 | TRÊS 3.6-4', 'UM 0-1.3 | DOIS 1.3-2 | TRÊS 3.6-4'],
    ['a short word', 'UM 0-1 | A 1-1.08 | BOA 1.08-2', 'UM 0-1 | A BOA 1-2'],
    ['several', 'I 0-0.05 | AM 0.05-0.1 | A 0.1-0.15 | MAN 0.15-1', 'I AM A 0-0.15 | MAN 0.15-1'],
    ['the end of a sentence', 'FIX 0-1 | IT. 1-1.08 | SO 1.08-2', 'FIX IT. 0-1.08 | SO 1.08-2'],
    ['a sentence of its own', 'É? 0-1 | É. 1-1.08 | BOM 1.08-2', 'É? 0-1 | É. BOM 1-2'],
    ['the last one of a clip', 'UM 0-1 | DOIS 1-1.05', 'UM DOIS 0-1.05'],
    ['a fast voice', 'A B C 0-0.1 | D E F 0.1-0.2 | G 0.2-1', 'A B C 0-0.1 | D E 0.1-0.17 | F G 0.17-1'],
    ['a word left over', 'O 0-0.1 | PAI DE 0.1-0.5 | ANA. 0.5-1', 'O PAI 0-0.3 | DE ANA. 0.3-1'],
  ];
  for (const [nome, antes, depois] of casos) assert.equal(lista(encadear(cartelas(antes))), depois, nome);

  // BOA's times must count from the start of A's card now: 0 becomes 0.0625, rounded to 0.063, and
  // 0.9375 becomes 1.
  const [, junta] = encadear(cartelas('UM 0-1 | A 1-1.0625 | BOA 1.0625-2'));
  assert.deepEqual(junta?.palavras, [
    { texto: 'A', de: 0, ate: 0.0625 },
    { texto: 'BOA', de: 0.063, ate: 1 },
  ]);
  // Without timed words even a card of 0.1 s is left alone.
  const escritas = [
    { texto: 'A', inicio: 0, fim: 0.1 },
    { texto: 'B', inicio: 0.1, fim: 1 },
  ];
  assert.deepEqual(encadear(escritas), escritas);
});
