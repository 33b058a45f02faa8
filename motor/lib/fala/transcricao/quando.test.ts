import assert from 'node:assert/strict';
import { test } from 'node:test';
import { situar } from './quando.ts';

/** Seconds: whisper's plain times, and the moment at which its attention leaves the word. */
type Ouvida = [texto: string, de: number, ate: number, atencao?: number];

/** Where the words lie, in tenths of a second, in ten seconds of which `vozes` hold a voice. */
function lugares(vozes: readonly [de: number, ate: number][], ...ouvidas: Ouvida[]): string {
  const voz = new Uint8Array(500);
  for (const [de, ate] of vozes) voz.fill(1, de * 50, ate * 50);
  const palavras = ouvidas.map(([texto, de, ate, atencao = null]) => ({ texto, de, ate, atencao }));
  return situar(palavras, voz)
    .map(({ texto, de, ate }) => `${texto} ${Math.round(de * 10)}-${Math.round(ate * 10)}`)
    .join(', ');
}

test('words lie where both clocks, their text and the sound agree best', () => {
  const casos: [lugares: string, vozes: [number, number][], ...ouvidas: Ouvida[]][] = [
    // Both clocks carry the last words before a pause into it.
    [
      'phone 2-6, is 6-7, full. 7-10, Go 30-32',
      [
        [0.2, 1],
        [3, 3.2],
      ],
      ['phone', 0.2, 0.6, 0.5],
      ['is', 1.4, 1.6, 2.6],
      ['full.', 1.6, 1.9, 2.6],
      ['Go', 2.3, 2.7, 3.1],
    ],
    // After a pause, the plain times put several words on one moment.
    [
      'E 20-21, agora 21-25, mistura 25-30',
      [[2, 3]],
      ['E', 1, 1, 2.05],
      ['agora', 1, 1, 2.4],
      ['mistura', 1, 2.9, 2.9],
    ],
    // The attention misses a greeting by seconds.
    [
      'Bonjour 0-5, à 5-6, tous. 6-10, Je 25-27, cuisine 27-32',
      [
        [0, 1],
        [2.5, 3.2],
      ],
      ['Bonjour', 0, 0.5, 2.6],
      ['à', 0.5, 0.6, 2.6],
      ['tous.', 0.6, 1, 2.6],
      ['Je', 2.5, 2.7, 2.65],
      ['cuisine', 2.7, 3.2, 3.13],
    ],
    // A number takes longer to say than to write.
    [
      'custa 0-4, 1.500 4-12, reais 12-17',
      [[0, 1.8]],
      ['custa', 0, 0.6],
      ['1.500', 0.6, 1.2],
      ['reais', 1.2, 1.8],
    ],
    // Whisper's only time lies in the quiet before the word.
    ['Agora 10-13', [[1, 1.5]], ['Agora', 0.3, 1.1]],
    // A jingle before the first word is none of it.
    ['Olá 37-40', [[0, 4]], ['Olá', 3, 4, 3.93]],
    // Where nothing stands out, the clocks decide.
    ['Olá 20-23, mundo 30-34', [], ['Olá', 2, 2.3, 2.2], ['mundo', 3, 3.4, 3.3]],
  ];
  for (const [esperados, vozes, ...ouvidas] of casos) assert.equal(lugares(vozes, ...ouvidas), esperados);
});

test('dozens of words on one moment all get a time of their own, in their order', () => {
  const palavras = Array.from({ length: 200 }, () => ({ texto: 'ai', de: 1, ate: 1, atencao: 1 }));
  const situadas = situar(palavras, new Uint8Array(100));
  assert.equal(situadas.length, 200);
  for (const [i, { de, ate }] of situadas.entries())
    assert.ok(ate > de && de >= (situadas[i - 1]?.ate ?? 0), `${de}-${ate}`);
});
