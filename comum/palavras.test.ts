import assert from 'node:assert/strict';
import { test } from 'node:test';
import { juntarPalavras, palavrasDe } from './palavras.ts';

test('a text is parted where a reader pauses, and its words make the same text again', () => {
  const casos = [
    'Três|truques:|guarda-chuva,|"já"|—|50%!',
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
  assert.equal(juntarPalavras(palavrasDe(' 初心者向け　動画編集 \n講座 ')), '初心者向け 動画編集 講座');
  assert.deepEqual(palavrasDe(' \n'), []);
});
