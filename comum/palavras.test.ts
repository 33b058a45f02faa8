/*
 * These tests check that text is parted into words and joined again without loss, and that a
 * search term is found across neighbouring words.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { acharPalavras, juntarPalavras, palavrasDe } from './palavras.ts';

test('a text is parted where a reader pauses, and its words make the same text again', () => {
  // Each "|" marks an expected word boundary, so a blank before it belongs to the word on its
  // left.
  const casos = [
    'Três|truques:|guarda-chuva,|"já"|—|50%!',
    // A no-break space parts nothing.
    'Ça|coûte|1\xa0000\xa0€,|vraiment\u202f?',
    '価格は|¥\xa0500です',
    '영상|편집|《기생충》은|3가지',
    '今日は|新しい|機能を|紹介します。',
    'ありがとうございます',
    'これは|とても|おいしいですよね！',
    '「誰も|教えてくれない」|動画|編集の|3つの|コツ',
    'スーパーマーケットで|コーヒーを|買った',
    '三个|技巧|让|你的|视频|更|受欢迎！',
    // Blanks that were typed stay, and names keep theirs.
    '初心者|向け |動画|編集 |#講座',
    'Premiere|Proよりも|速い',
    'Eu|amo |東京 |demais',
    'สวัสดี|ครับ',
  ];
  for (const caso of casos) {
    const palavras = caso.split('|');
    const texto = juntarPalavras(palavras);
    assert.deepEqual(palavrasDe(texto), palavras);
  }
  // Runs of blanks, ideographic ones and line breaks included, become one ordinary blank, and
  // those at the ends vanish.
  assert.equal(juntarPalavras(palavrasDe(' 初心者向け　動画編集 \n講座 ')), '初心者向け 動画編集 講座');
  assert.deepEqual(palavrasDe(' \n'), []);
});

test('the parts of a term are found in words that follow each other', () => {
  // Both places are inclusive indexes into the pieces between "|".
  const achados = (frase: string, termo: string) =>
    acharPalavras(
      frase.split('|').map((texto) => ({ texto })),
      termo,
    ).map(({ inicio, fim }) => `${inicio}-${fim}`);
  const bomDia = 'Bom|dia,|bom|e|lindo|dia|bom';
  // The parts "bo" and "di" need only be contained in "bom" and "dia"; the last "bom" has no word
  // after it.
  assert.deepEqual(achados(bomDia, ' BO  di '), ['0-1']);
  assert.deepEqual(achados(bomDia, 'bom lindo'), []);
  assert.deepEqual(achados('今日は|動画|編集を|紹介します。', '動画編集'), ['1-2']);
  // One word may hold several parts: a name that was taught, or a price.
  assert.deepEqual(achados('Em|São Paulo|custa|R$\xa01.500', 'são paulo'), ['1-1']);
  assert.deepEqual(achados('Em|São Paulo|custa|R$\xa01.500', 'custa r$ 1.500'), ['2-3']);
  assert.deepEqual(achados('vraiment\xa0?|Oui', 'vraiment oui'), ['0-1']);
  // Both halves of this single word match, but finds that begin at the same word count once.
  assert.deepEqual(achados('100\xa0100\xa0€', '100'), ['0-0']);
});
