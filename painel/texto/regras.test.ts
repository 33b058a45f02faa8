/*
 * Checks the two finders of words to strike, strays by silence and hesitations by language, on
 * sentences whose timing comes from their spelling. Expected values are word indices; a pause mark
 * takes time but no index.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { hesitacoes } from './hesitacoes.ts';
import { palavrasIsoladas } from './regras.ts';

/** Half a second for each word; a "_" is a second of silence. */
function ditas(frase: string) {
  let t = 0;
  return frase.split(' ').flatMap((texto) => {
    t += texto === '_' ? 1 : 0.5;
    return texto === '_' ? [] : { texto, de: t - 0.5, ate: t };
  });
}

test('a stray is a short word with silence, or the end of the file, on both sides', () => {
  // "agora" has silence on both sides but five letters, one too many. For "hum" and "tá" the edge
  // of the file stands in for one of the silences.
  assert.deepEqual(palavrasIsoladas(ditas('hum _ bom dia _ agora _ ah _ eu vou _ tá')), [0, 4, 7]);
});

test('hesitations come from the list of the language heard, else from the one that finds most', () => {
  const casos: [frase: string, ouvido: string | undefined, daPagina: string, indices: number[] | null][] = [
    ['Então, um dia, né?', 'en', 'pt', [1]],
    ['Então, um dia, né?', 'auto', 'en', [0, 3]],
    ['tipo um', undefined, 'en', [1]],
    ['you see, You know, I know', 'en', 'pt', [2, 3]],
    ['Er kommt um vier ähhm und so', 'de', 'de', [4]],
    ['えーと、 今日は あの、 新しい', 'ja', 'pt', [0]],
    ['тип эээ', 'ru', 'pt', null],
  ];
  // Null, for a language without a list, must stay distinct from an empty result: riscarPorRegra
  // has a different message for each.
  for (const [frase, ouvido, daPagina, indices] of casos)
    assert.deepEqual(hesitacoes(ditas(frase), ouvido, daPagina), indices, frase);
});

test('a word hesitates only between two marks or pauses', () => {
  const casos: [frase: string, indices: number[]][] = [
    ['a resposta é simples', []],
    ['a resposta ééé simples', [2]],
    ['custa, tipo, 1.500 reais', [1]],
    ['custa tipo, 1.500 reais', []],
    ['Então a gente vai. Então, vamos', [4]],
    ['e aí _ tipo _ ele veio, tá', [2, 5]],
  ];
  // "ééé" is expected with no marks around it, while "tipo" with a comma on one side only is not.
  for (const [frase, indices] of casos)
    assert.deepEqual(hesitacoes(ditas(frase), 'pt', 'pt'), indices, frase);
});
